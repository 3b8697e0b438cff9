import type { Logger } from '@velkor-desktop/api';

/** Keeps every line, so that whoever wants to read along later gets them from the beginning. */
export class BufferedLogger implements Logger {
  readonly #buffer: { level: keyof Logger; data: unknown[] }[] = [];
  #logHandler: Logger | undefined;

  log(...data: unknown[]): void {
    this.#write('log', data);
  }

  warn(...data: unknown[]): void {
    this.#write('warn', data);
  }

  error(...data: unknown[]): void {
    this.#write('error', data);
  }

  /** The handler gets all earlier lines at once, and every later one as it comes. */
  setLogHandler(logHandler: Logger): void {
    this.#logHandler = logHandler;
    for (const { level, data } of this.#buffer) logHandler[level](...data);
  }

  removeLogHandler(): void {
    this.#logHandler = undefined;
  }

  #write(level: keyof Logger, data: unknown[]): void {
    this.#logHandler?.[level](...data);
    this.#buffer.push({ level, data });
  }
}
