/*
 * Checks how the last segment of an address is exchanged and compared.
 */
import { expect, test } from 'vitest';
import { getTabUrl } from './getTabUrl.ts';
import { isTabSelected } from './isTabSelected.ts';

test('a tab is known by the last segment', () => {
  expect(getTabUrl('/containers/1/summary', 'logs')).toBe('/containers/1/logs');
  // Without a slash there is nothing to keep before the tab.
  expect(getTabUrl('summary', 'logs')).toBe('/logs');
  expect(isTabSelected('/containers/1/logs', 'logs')).toBe(true);
  expect(isTabSelected('/containers/1/logs', 'log')).toBe(false);
});
