import type { SendToPage } from './SendToPage.ts';

/** Where a long operation writes its lines; `onEnd` says that there will be no more. */
export interface LogHandler {
  log(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
  onEnd(): void;
}

/** Sends the lines on the reply channel to the page that asked under the caller id. */
export function createLogHandler(send: SendToPage, replyChannel: string, callerId: number): LogHandler {
  const write = (level: string, ...rest: unknown[]): void => {
    try {
      send(replyChannel, callerId, level, ...rest);
    } catch (error: unknown) {
      console.error('Failed to send log message to renderer:', error);
    }
  };
  return {
    log: (...values) => write('log', values),
    warn: (...values) => write('warn', values),
    error: (...values) => write('error', values),
    onEnd: () => write('finish'),
  };
}
