/** Which engine comes with the application, for each system and processor. */
export interface VelkorJsonSchema {
  versions: Record<string, VelkorJsonVersionGroup>;
  platform: Record<string, { arch: Record<string, VelkorJsonArchEntry> }>;
}

export interface VelkorJsonVersionGroup {
  version: string;
  tagVersion: string;
  releaseNotes: { href: string };
}

export interface VelkorJsonArchEntry {
  /** One of the versions. */
  versionRef: string;
  /** The installer's, in the folder of what comes with the extension. */
  fileName: string;
}
