const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Younger ages are told in seconds, and looked at again every two. */
const LEAST = MINUTE - 2 * SECOND;

const getUnit = (age: number): number => (age < HOUR ? MINUTE : age < DAY ? HOUR : DAY);

/** After how many milliseconds an age is a whole number of minutes, hours or days. */
export function computeInterval(uptimeInMs: number): number {
  if (uptimeInMs < LEAST) return 2 * SECOND;
  const unit = getUnit(uptimeInMs);
  return unit - (uptimeInMs % unit);
}

/** After how many milliseconds the words for an age may change: they are rounded, and so do it in the middle of a unit. */
export function computeWordInterval(age: number): number {
  if (age < LEAST) return computeInterval(age);
  const half = getUnit(age) / 2;
  return half - (age % half);
}
