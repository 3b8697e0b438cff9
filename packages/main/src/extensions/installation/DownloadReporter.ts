/** Hears how far the download of an extension is. */
export interface DownloadReporter {
  log(line: string): void;
  /** Gets a percentage. */
  progress?(percentage: number): void;
  /** Aborted when the user wants no more of it. */
  signal?: AbortSignal;
}
