import humanizeDuration from 'humanize-duration';

/** How long ago a date was, rounded to whole units of the largest kind: "3 days"; empty without a date. */
export function humanizeAge(date: Date | string | undefined): string {
  const age = date ? Date.now() - new Date(date).getTime() : Number.NaN;
  // An engine's clock may be ahead of this one.
  return Number.isNaN(age) ? '' : humanizeDuration(Math.max(age, 0), { largest: 1, round: true });
}
