/** The local time to the second, for names of files: `20250131235959`. */
export function toTimestamp(time: Date): string {
  const parts = [time.getFullYear(), time.getMonth() + 1, time.getDate()];
  return [...parts, time.getHours(), time.getMinutes(), time.getSeconds()]
    .map(part => String(part).padStart(2, '0'))
    .join('');
}
