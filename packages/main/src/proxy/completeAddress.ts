/** Adds the zeros at the end of a network's address that its short form leaves out: `169.254` is `169.254.0.0`. */
export function completeAddress(start: string): string {
  return [...start.split('.'), '0', '0', '0'].slice(0, 4).join('.');
}
