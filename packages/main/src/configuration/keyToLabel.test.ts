/*
 * Shows that dots and the joints of camel case become spaces, while capitals stay.
 */
import { expect, test } from 'vitest';
import { keyToLabel } from './keyToLabel.ts';

test('puts a setting’s key in words', () => {
  expect(keyToLabel('dashboard.enhancedDashboard')).toBe('dashboard enhanced Dashboard');
  expect(keyToLabel('proxy.no')).toBe('proxy no');
});
