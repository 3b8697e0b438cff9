import humanizeDuration from 'humanize-duration';

/** How long ago a date was, in the largest unit: "3 days"; empty without a date. */
export function humanizeAge(date?: string): string {
  if (!date) return '';
  return humanizeDuration(Date.now() - Date.parse(date), { round: true, largest: 1 });
}
