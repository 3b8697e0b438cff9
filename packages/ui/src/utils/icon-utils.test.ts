/*
 * Holds the guards for icon values against input they must accept and input they must refuse.
 */
import { faCube } from '@fortawesome/free-solid-svg-icons';
import { expect, test } from 'vitest';
import { isFontIconDefinition, isFontIconSize, isThemedIconImage } from './icon-utils.ts';

test.each(['1x', '0.5x', '1.875x', '0.750x', 'xs', 'sm', 'lg'])('%j is a font icon size', size => {
  expect(isFontIconSize(size)).toBe(true);
});

// Near misses: `.5x` has no digit before the point, `1.x` has none after it, and `2x\n` ends in a
// newline, which `$` without the `m` flag doesn't skip.
test.each(['fa-2x', '2.2em', '', 'x', '.5x', '1.x', '2', '2X', ' 2x', '2x\n', 'xl', '2xs', 2, undefined])(
  '%j is no font icon size',
  size => {
    expect(isFontIconSize(size)).toBe(false);
  },
);

test('tells the records apart', () => {
  const images = { light: 'light.png', dark: 'dark.png' };
  expect([faCube, images, 'fas', { prefix: 'xy' }, { light: '' }, null].map(isFontIconDefinition)).toEqual([
    true,
    false,
    false,
    false,
    false,
    false,
  ]);
  expect([images, faCube, { light: 'light.png' }, 'light', null].map(isThemedIconImage)).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
});
