/**
 * At these keys an engine leaves a terminal; until the second it holds the first back. It can't be told to have none, and its
 * own are Ctrl+P Ctrl+Q, of which shells need the first.
 */
export const DETACH_KEYS = 'ctrl-^,ctrl-@,ctrl-^,ctrl-@';
