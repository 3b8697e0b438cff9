/** The console methods whose calls are shown and kept. */
export const CONSOLE_LEVELS = ['log', 'warn', 'trace', 'debug', 'error'] as const;
export type ConsoleLevel = (typeof CONSOLE_LEVELS)[number];

/** The channel that carries the main process's console lines to the page: the method, then the values. */
export const CONSOLE_CHANNEL = 'console:output';

/** A call of a console method in the page. */
export interface ConsoleLogEntry {
  logType: ConsoleLevel;
  date: Date;
  message: string;
}
