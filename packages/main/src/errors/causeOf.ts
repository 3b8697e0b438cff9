/** What OpenSSL makes of an answer that isn't encrypted, in words that tell nobody so. */
const PLAIN_HTTP = 'ERR_SSL_WRONG_VERSION_NUMBER';

/** The reason within the error that a failed request throws. */
export function causeOf(error: unknown): unknown {
  const cause = error instanceof Error ? (error.cause ?? error) : error;
  // A host with several addresses fails with one error for each.
  const reason: unknown = cause instanceof AggregateError ? (cause.errors[0] ?? cause) : cause;
  const isPlainHttp = reason instanceof Error && 'code' in reason && reason.code === PLAIN_HTTP;
  return isPlainHttp ? new Error('The server does not use HTTPS', { cause: reason }) : reason;
}
