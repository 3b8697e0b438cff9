/** Takes a date text or milliseconds; throws when they are no date. */
export function toIsoDate(date: string | number): string {
  return new Date(date).toISOString();
}
