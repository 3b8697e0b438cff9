/** A call of a console method in the page. */
export interface ConsoleLogEntry {
  logType: 'log' | 'warn' | 'trace' | 'debug' | 'error';
  date: Date;
  message: string;
}
