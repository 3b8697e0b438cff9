import type { operationLog } from '@velkor-desktop/core-api/bridge/operationLog';
import type { PageStream } from './PageStreams.ts';

/** Where a long operation writes its lines; `onEnd` says that there will be no more. */
export interface LogHandler {
  log(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
  onEnd(): void;
}

/** Writes the lines to a stream of the page that is declared with `operationLog`. */
export function getLogHandler(stream: PageStream<ReturnType<typeof operationLog>>): LogHandler {
  return {
    log: (...values) => void stream.send('onData', 'log', values),
    warn: (...values) => void stream.send('onData', 'warn', values),
    error: (...values) => void stream.send('onData', 'error', values),
    onEnd: () => void stream.send('onData', 'finish'),
  };
}
