/** What stands before an engine's own words when it refuses a request. */
const REFUSAL = /^\(HTTP code \d+\) .*? - (?=\S)/s;

/** What Node.js advises on certificates; the application does it already. */
const ADVICE = /; if the root CA is installed locally, try running Node\.js with --use-system-ca/;

/** What went wrong, in the words of who says so. */
export function messageOf(error: unknown): string {
  // Node.js says nothing itself where each address of a name has failed.
  if (error instanceof AggregateError && !error.message) {
    return [...new Set(error.errors.map(messageOf))].join(', ');
  }
  const message = (error instanceof Error ? error.message : String(error)).replace(ADVICE, '');
  return REFUSAL.test(message) ? message.replace(REFUSAL, '').trim() : message;
}
