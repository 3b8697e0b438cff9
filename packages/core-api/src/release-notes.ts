export interface ReleaseNotes {
  image?: string;
  blog?: string;
  title?: string;
  /** Markdown. */
  summary?: string;
}

/** What is known of the running version's release notes. */
export interface ReleaseNotesInfo {
  releaseNotesAvailable: boolean;
  /** Where all of them are; may be empty. */
  notesURL: string;
  notes?: ReleaseNotes;
}
