import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';

/** One of the logs that a view shows. */
export interface LogSource {
  /** Stands before each of its lines, in a colour of its own. Not needed for a single log. */
  name?: string;
  /** Whether there is something that writes the log: one that has ended is then opened anew, since that has started again. */
  isRunning?: boolean;
  /** Opens the log, and answers with what ends it. */
  open(callback: TextStreamCallback): () => void;
}
