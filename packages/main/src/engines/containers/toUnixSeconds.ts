/** What engines take as a time: seconds since the Unix epoch, with the fraction that the date text has. */
export function toUnixSeconds(date: string): string {
  const time = Date.parse(date);
  if (Number.isNaN(time)) return date;
  const [, fraction = ''] = /(\.\d+)/.exec(date) ?? [];
  return `${Math.floor(time / 1000)}${fraction}`;
}
