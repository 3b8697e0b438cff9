/** The outcome of one check of what an engine needs. The texts are HTML. */
export interface WarningsDirectiveEntry {
  /** "successful", "warning", or else it has failed. */
  state: string;
  description?: string;
  docDescription?: string;
  docLinks?: { url: string; title: string }[];
  /** Mends what was found. */
  command?: { id: string; title: string };
}
