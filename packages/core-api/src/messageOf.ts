/** What stands before an engine's own words when it refuses a request. */
const REFUSAL = /^\(HTTP code \d+\) .*? - (?=\S)/s;

/** What went wrong, in the words of who says so. */
export function messageOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return REFUSAL.test(message) ? message.replace(REFUSAL, '').trim() : message;
}
