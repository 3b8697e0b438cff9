/** To the second, in local time with its distance from UTC: `2025-01-31T12:00:00+01:00`. */
export function toLocalIsoDate(date: Date): string {
  const offset = -date.getTimezoneOffset();
  const local = new Date(date.getTime() + offset * 60_000).toISOString().slice(0, 19);
  const distance = Math.abs(offset);
  const [hours, minutes] = [Math.floor(distance / 60), distance % 60].map(part =>
    String(part).padStart(2, '0'),
  );
  return `${local}${offset < 0 ? '-' : '+'}${hours}:${minutes}`;
}
