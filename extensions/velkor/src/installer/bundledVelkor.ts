import { arch, platform } from 'node:process';
import type { VelkorJsonArchEntry, VelkorJsonSchema, VelkorJsonVersionGroup } from './VelkorJsonSchema.ts';
import bundled from './velkor.json';

const { versions, platform: platforms }: VelkorJsonSchema = bundled;

/** The engine that comes with the application for a system and processor: by default, for those that it runs on. */
export function getBundledVelkorVersion(system: string = platform, processor: string = arch): string {
  return getVersionGroup(system, processor).version;
}

export function getBundledReleaseNotesHref(system: string = platform, processor: string = arch): string {
  return getVersionGroup(system, processor).releaseNotes.href;
}

export function getBundledFileName(system: string = platform, processor: string = arch): string {
  return getArchEntry(system, processor).fileName;
}

function getArchEntry(system: string, processor: string): VelkorJsonArchEntry {
  const processors = platforms[system]?.arch;
  if (!processors) throw new Error(`No bundled velkor for platform ${system}`);
  const entry = processors[processor];
  if (!entry) throw new Error(`No bundled velkor for ${system}/${processor}`);
  return entry;
}

function getVersionGroup(system: string, processor: string): VelkorJsonVersionGroup {
  // Where none comes with the application, the newest is the one to speak of.
  const isElsewhere = system === platform && !platforms[system];
  const versionRef = isElsewhere ? 'v6' : getArchEntry(system, processor).versionRef;
  const group = versions[versionRef];
  if (!group) throw new Error(`Unknown versionRef "${versionRef}" for ${system}/${processor}`);
  return group;
}
