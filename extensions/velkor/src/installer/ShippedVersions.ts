/** Which engine comes with the application, for each system and processor. */
export interface ShippedVersions {
  versions: Record<string, VersionGroup>;
  platform: Record<string, { arch: Record<string, ArchEntry> }>;
}

export interface VersionGroup {
  version: string;
  tagVersion: string;
  releaseNotes: { href: string };
}

export interface ArchEntry {
  /** One of the versions. */
  versionRef: string;
  /** The installer's, in the folder of what comes with the extension. */
  fileName: string;
}
