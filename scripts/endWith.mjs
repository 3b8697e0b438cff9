/** By which terminals and other programs end a process. */
export const ENDINGS = ['SIGINT', 'SIGTERM', 'SIGHUP', 'SIGQUIT'];

/** This process hands its signals on to the child that `start` makes, and ends with it and its exit code. */
export function endWith(start) {
  let child;
  // Before the child is there: it may run, and be ended, before the next line does.
  for (const signal of ENDINGS) process.on(signal, () => child.kill(signal));
  child = start();
  child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)));
}
