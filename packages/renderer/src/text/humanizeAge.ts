import humanizeDuration from 'humanize-duration';

/** How long ago a date was, in the largest unit: "3 days". */
export function humanizeAge(date: string): string {
  return humanizeDuration(Date.now() - Date.parse(date), { round: true, largest: 1 });
}
