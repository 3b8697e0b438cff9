/** What stands before an engine's own words when it refuses a request. */
const REFUSAL = /^\(HTTP code \d+\) .*? - (?=\S)/s;

/** What Node.js advises on certificates; the application does it already. */
const ADVICE = /; if the root CA is installed locally, try running Node\.js with --use-system-ca/;

/** What went wrong, in the words of who says so. */
export function messageOf(error: unknown): string {
  const message = (error instanceof Error ? error.message : String(error)).replace(ADVICE, '');
  return REFUSAL.test(message) ? message.replace(REFUSAL, '').trim() : message;
}
