/**
 * Gives each theme variable a colour of its own, and returns the function that tells which variable an
 * element's computed colour comes from.
 */
export function nameColors(variables: string[]): (color: string) => string {
  const names = new Map<string, string>();
  for (const [index, variable] of variables.entries()) {
    const color = `rgb(${index + 1}, 0, 0)`;
    names.set(color, variable);
    document.documentElement.style.setProperty(`--kx-${variable}`, color);
  }
  return color => names.get(color) ?? (color.endsWith(', 0)') ? 'transparent' : color);
}
