/** Takes the lines that an operation has to tell. */
export interface Logger {
  log(...data: unknown[]): void;
  warn(...data: unknown[]): void;
  error(...data: unknown[]): void;
}
