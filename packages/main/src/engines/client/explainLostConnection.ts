/** Node.js only says "read ECONNRESET" or "aborted", as if somebody had wanted that. */
export function explainLostConnection(error: unknown): unknown {
  const isLost = error instanceof Error && 'code' in error && error.code === 'ECONNRESET';
  return isLost ? new Error('The connection to the engine was lost', { cause: error }) : error;
}
