/** A setting's key in words: `dashboard.enhancedDashboard` gives "dashboard enhanced Dashboard". */
export function keyToLabel(key: string): string {
  return key.replaceAll('.', ' ').replace(/([a-z])([A-Z])/g, '$1 $2');
}
