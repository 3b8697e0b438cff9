export const ESCAPE = '\x1b';

/** Matches each thing that a terminal obeys: characters, and sequences of them, of which the last one may have been cut off. */
export const CONTROL = `${ESCAPE}(?:\\[[0-?]*[ -/]*[@-~]?|[\\]PX^_]\\P{Cc}*(?:${ESCAPE}\\\\|\\x07)?|[ -/]*[0-~]?)|\\p{Cc}`;
