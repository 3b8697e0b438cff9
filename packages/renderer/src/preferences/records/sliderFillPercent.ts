/** How much of a slider's track lies before its value. */
export function sliderFillPercent(minimum = 0, maximum = 100, value = (minimum + maximum) / 2): string {
  if (maximum <= minimum) return '0';
  const limited = Math.min(maximum, Math.max(minimum, value));
  return ((100 * (limited - minimum)) / (maximum - minimum)).toFixed(2);
}
