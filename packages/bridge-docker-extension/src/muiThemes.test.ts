/*
 * Checks the `docker` colours of both themes: the family names, the shade keys, and that the
 * shades run one way, darker in the light theme and brighter in the dark one.
 */
import { expect, test } from 'vitest';
import { muiThemes } from './muiThemes.ts';

/** Material UI can't read newer forms of colours, and shows nothing then. */
function brightnessOf(color: string): number {
  expect(color).toMatch(/^#[\da-f]{6}$/);
  return (color.match(/[\da-f]{2}/g) ?? []).reduce((sum, part) => sum + Number.parseInt(part, 16), 0);
}

test.each([
  ['light', -1],
  ['dark', 1],
] as const)('in the %s theme a colour stands out more from shade to shade', (mode, direction) => {
  const families = Object.entries(muiThemes[mode].palette.docker);
  expect(families.map(([name]) => name)).toEqual(['amber', 'blue', 'green', 'grey', 'red', 'violet']);
  for (const [name, shades] of families) {
    expect(Object.keys(shades)).toEqual(['100', '200', '300', '400', '500', '600', '700', '800']);
    // Negated for the light theme, so both must rise; equal neighbours pass too.
    const brightness = Object.values(shades).map(shade => brightnessOf(String(shade)) * direction);
    expect(brightness, name).toEqual(brightness.toSorted((one, other) => one - other));
  }
});
