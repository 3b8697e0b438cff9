const UNITS: Record<string, number> = {
  second: 1,
  minute: 60,
  hour: 3600,
  day: 86_400,
  week: 7 * 86_400,
  month: 30 * 86_400,
  year: 365 * 86_400,
};

/**
 * When a container was started whose status is, say, `Up 5 minutes (healthy)` or `Up About an hour`, as an ISO date. Empty
 * when the status doesn't tell.
 */
export function startFromStatus(status: string, now: Date): string {
  const [, count = '', unit = ''] = /^Up (\d+|about an?|less than a) ([a-z]+?)s?\b/i.exec(status) ?? [];
  const seconds = UNITS[unit];
  if (!seconds) return '';
  return new Date(now.getTime() - (Number.parseInt(count, 10) || 1) * seconds * 1000).toISOString();
}
