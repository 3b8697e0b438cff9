import type { VelkorJsonSchema, VelkorJsonVersionGroup } from '../installer/VelkorJsonSchema.ts';

/** The installer of an engine that comes with the application. */
export interface Artifact extends VelkorJsonVersionGroup {
  /** As Node.js names it. */
  processor: string;
  /** Its name in the folder of what comes with the extension. */
  downloadName: string;
  /** Its name in the engine's release. */
  artifactName: string;
}

/** One for each processor of the system; none where the system has its own engine. */
export function getArtifactsToDownload({ versions, platform }: VelkorJsonSchema, system: string): Artifact[] {
  const [name, extension] = system === 'win32' ? ['windows', 'msi'] : ['macos', 'pkg'];
  return Object.entries(platform[system]?.arch ?? {}).map(([processor, { versionRef, fileName }]) => {
    const group = versions[versionRef];
    if (!group) throw new Error(`Unknown versionRef "${versionRef}" for ${system}/${processor}`);
    const architecture = processor === 'arm64' ? 'arm64' : 'amd64';
    const artifactName = `velkor-installer-${name}-${architecture}.${extension}`;
    return { ...group, processor, downloadName: fileName, artifactName };
  });
}
