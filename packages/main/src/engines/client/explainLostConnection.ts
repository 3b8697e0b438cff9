/** Node.js only says "connect ENOENT …", "read ECONNRESET" or "aborted", as if somebody had wanted that. */
export function explainLostConnection(error: unknown): unknown {
  if (!(error instanceof Error && 'code' in error)) return error;
  if ('syscall' in error && error.syscall === 'connect') {
    const message = `The engine can't be reached (${error.message}). Check that it runs and that you may use it.`;
    return new Error(message, { cause: error });
  }
  return error.code === 'ECONNRESET'
    ? new Error('The connection to the engine was lost', { cause: error })
    : error;
}
