/** Extensions run in this process. An error that one of them catches nowhere must not end the application. */
export function surviveUncaughtErrors(process: NodeJS.Process): void {
  process.on('uncaughtException', (error: unknown) => console.error('Uncaught error', error));
  process.on('unhandledRejection', (reason: unknown) => console.error('Unhandled rejection', reason));
  // Once nobody reads the output, every line fails. To report that would take another line.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {});
}
