import humanizeDuration from 'humanize-duration';

/** How long ago a date was, in whole units of the largest kind: "3 days"; empty without a date. */
export function humanizeAge(date: Date | string | undefined): string {
  const age = date ? Date.now() - new Date(date).getTime() : Number.NaN;
  // Rounded down, as people say their own age: the words change when a unit is full. An engine's clock may be ahead of this one.
  return Number.isNaN(age) ? '' : humanizeDuration(Math.max(age, 0), { largest: 1, maxDecimalPoints: 0 });
}
