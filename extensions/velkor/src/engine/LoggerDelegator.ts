import type { LifecycleContext, Logger } from '@velkor-desktop/api';

/** Hands every line on to several logs, such as the caller's and the connection's own. */
export class LoggerDelegator implements Logger {
  readonly #loggers: Logger[];

  constructor(...targets: (Logger | LifecycleContext | undefined)[]) {
    this.#loggers = targets
      .filter(target => target !== undefined)
      .map(target => ('error' in target ? target : target.log));
  }

  log(...data: unknown[]): void {
    for (const logger of this.#loggers) logger.log(...data);
  }

  warn(...data: unknown[]): void {
    for (const logger of this.#loggers) logger.warn(...data);
  }

  error(...data: unknown[]): void {
    for (const logger of this.#loggers) logger.error(...data);
  }
}
