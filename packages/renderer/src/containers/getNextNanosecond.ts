const SECOND = 1_000_000_000;

/** The first time after that of a log line, whose fraction has up to nine digits, in UTC. */
export function getNextNanosecond(timestamp: string): string {
  const fraction = /\.(\d+)/.exec(timestamp)?.[1] ?? '';
  const nanoseconds = Number(fraction.padEnd(9, '0').slice(0, 9)) + 1;
  const second = Math.floor(Date.parse(timestamp) / 1000) + Math.floor(nanoseconds / SECOND);
  const date = new Date(second * 1000).toISOString().replace(/\..*/, '');
  return `${date}.${String(nanoseconds % SECOND).padStart(9, '0')}Z`;
}
