/** Extensions run in this process. An error that one of them catches nowhere must not end the application. */
export function surviveUncaughtErrors(process: NodeJS.EventEmitter): void {
  process.on('uncaughtException', (error: unknown) => console.error('Uncaught error', error));
  process.on('unhandledRejection', (reason: unknown) => console.error('Unhandled rejection', reason));
}
