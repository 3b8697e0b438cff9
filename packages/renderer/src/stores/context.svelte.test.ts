/*
 * Follows one store through single values from events, a full replacement and a removal.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { context } from './context.ts';

test('follows the values of the main process', async () => {
  const seen = vi.fn();
  context.subscribe(values => seen(values.value));
  page.send('context-value-updated', { key: 'early', value: 1 });
  expect(seen).toHaveBeenLastCalledWith({ early: 1 });

  page.answer({ contextCollectAllValues: async () => ({ 'tool.isInstalled': true, other: 2 }) });
  window.dispatchEvent(new Event('extensions-already-started'));
  // Polls because the values are collected asynchronously. The key 'early' is gone, since the
  // collected values replace the held ones instead of being merged into them.
  await expect.poll(() => get(context).value).toEqual({ 'tool.isInstalled': true, other: 2 });

  page.send('context-key-removed', { key: 'other' });
  expect(seen).toHaveBeenLastCalledWith({ 'tool.isInstalled': true });
});
