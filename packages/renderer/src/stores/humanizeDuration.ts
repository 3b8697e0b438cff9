/** A short duration in its largest unit: "3 seconds", "340 milliseconds". */
export function humanizeDuration(milliseconds: number): string {
  const whole = Math.round(milliseconds);
  const [amount, unit] = whole >= 1000 ? [Math.round(whole / 1000), 'second'] : [whole, 'millisecond'];
  return `${amount} ${unit}${amount === 1 ? '' : 's'}`;
}
