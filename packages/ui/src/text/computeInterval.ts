const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** After how many milliseconds the words for an age change. */
export function computeInterval(uptimeInMs: number): number {
  if (uptimeInMs < MINUTE - 2 * SECOND) return 2 * SECOND;
  const unit = uptimeInMs < HOUR ? MINUTE : uptimeInMs < DAY ? HOUR : DAY;
  return unit - (uptimeInMs % unit);
}
