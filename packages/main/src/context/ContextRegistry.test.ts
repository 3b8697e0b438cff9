/*
 * Follows a registry through setting and removing values, and compares both the returned flags and
 * the events sent.
 */
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, test } from 'vitest';
import { ContextRegistry } from './ContextRegistry.ts';

test('tells the page of real changes only', () => {
  const apiSender = new RecordingApiSender();
  const registry = new ContextRegistry(apiSender);

  expect(registry.setValue('engines', ['a'])).toBe(true);
  // An equal array is still another object, so this counts as a change and sends a second event.
  // The repeated number below doesn't.
  expect(registry.setValue('engines', ['a'])).toBe(true);
  expect(registry.setValue('count', 1)).toBe(true);
  expect(registry.setValue('count', 1)).toBe(false);
  expect(registry.removeValue('missing')).toBe(false);
  // The silent removal returns true but sends nothing, so only `count` appears as removed.
  expect(registry.removeValue('engines', true)).toBe(true);
  expect(registry.removeValue('count')).toBe(true);

  expect(registry.collectAllValues()).toEqual({});
  expect(apiSender.sent).toEqual([
    { name: 'context-value-updated', data: [{ key: 'engines', value: ['a'] }] },
    { name: 'context-value-updated', data: [{ key: 'engines', value: ['a'] }] },
    { name: 'context-value-updated', data: [{ key: 'count', value: 1 }] },
    { name: 'context-key-removed', data: [{ key: 'count' }] },
  ]);
});
