import type { ShippedVersions, VersionGroup } from '../installer/ShippedVersions.ts';

export interface ShippedEngine extends VersionGroup {
  /** As Node.js names it. */
  processor: string;
  /** The installer's name in the folder of what comes with the extension. */
  fileName: string;
  /** The installer's name in the engine's release. */
  artifactName: string;
}

/** The engines that come with an application for the system; none where the system has its own. */
export function listShippedEngines({ versions, platform }: ShippedVersions, system: string): ShippedEngine[] {
  const [name, extension] = system === 'win32' ? ['windows', 'msi'] : ['macos', 'pkg'];
  return Object.entries(platform[system]?.arch ?? {}).map(([processor, { versionRef, fileName }]) => {
    const group = versions[versionRef];
    if (!group) throw new Error(`Unknown versionRef "${versionRef}" for ${system}/${processor}`);
    const architecture = processor === 'arm64' ? 'arm64' : 'amd64';
    const artifactName = `velkor-installer-${name}-${architecture}.${extension}`;
    return { ...group, processor, fileName, artifactName };
  });
}
