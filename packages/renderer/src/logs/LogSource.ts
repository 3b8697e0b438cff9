import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';

/** One of the logs that a view shows. */
export interface LogSource {
  /** Stands before each of its lines, in a colour of its own. Not needed for a single log. */
  name?: string;
  /** Has ended, and was only there for the others: it shows as much of its past as they leave room for. */
  isMinor?: boolean;
  /** Answers with the newest lines that there are by now, each after its time. Not needed for a single log. */
  readPast?(): Promise<string>;
  /** Opens the log, behind the line of a time when that is given, through all its interruptions. Answers with what ends it. */
  open(callback: TextStreamCallback, after?: string): () => void;
}
