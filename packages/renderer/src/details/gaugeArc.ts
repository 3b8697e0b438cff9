/** The path from the top of a circle, clockwise, around so much of it as the percentage says. */
export function gaugeArc(percent: number, radius: number): string {
  // An arc that ended where it began would not be drawn.
  const degrees = Math.min(percent * 3.6, 359.9);
  const angle = ((degrees - 90) * Math.PI) / 180;
  const x = radius + radius * Math.cos(angle);
  const y = radius + radius * Math.sin(angle);
  return `M ${x} ${y} A ${radius} ${radius} 0 ${degrees > 180 ? 1 : 0} 0 ${radius} 0`;
}
