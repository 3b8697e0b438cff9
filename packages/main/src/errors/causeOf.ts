/** The reason within the error that a failed request throws. */
export function causeOf(error: unknown): unknown {
  const cause = error instanceof Error ? (error.cause ?? error) : error;
  // A host with several addresses fails with one error for each.
  return cause instanceof AggregateError ? (cause.errors[0] ?? cause) : cause;
}
