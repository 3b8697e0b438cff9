import { Disposable } from '@velkor-desktop/core-api/events/Disposable';

/** So soon after an uncaught error, libraries end the process: some first write down what has happened. */
const AFTERMATH = 10_000;

/**
 * Extensions run in this process, which the libraries of command-line tools end on errors: until this is disposed,
 * `process.exit` throws. After an uncaught error it only returns. It is called by those that listen to such errors, and what
 * they throw would end the process all the same, or call them again for ever.
 */
export function refuseExits(process: NodeJS.Process): Disposable {
  const { exit } = process;
  let isRefusing = true;
  let lastError = Number.NEGATIVE_INFINITY;
  const noteError = (): void => {
    lastError = performance.now();
  };
  process.on('uncaughtExceptionMonitor', noteError);
  process.on('unhandledRejection', noteError);
  Reflect.set(process, 'exit', (...args: unknown[]): void => {
    // Whoever has kept the function may end the process then, too.
    if (!isRefusing) Reflect.apply(exit, process, args);
    if (performance.now() - lastError < AFTERMATH) return;
    throw new Error(
      `process.exit(${args.join()}) would end the application, in whose process extensions run. Throw an error instead`,
    );
  });
  return Disposable.create(() => {
    isRefusing = false;
    process.exit = exit;
    process.off('uncaughtExceptionMonitor', noteError);
    process.off('unhandledRejection', noteError);
  });
}
