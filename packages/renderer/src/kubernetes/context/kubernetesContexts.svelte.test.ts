/*
 * Covers the store of contexts, from its empty start to a load that an event prompts, and the two
 * functions that set and clear the error of a context by its name.
 */
import '../../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { page } from '../../testing/fakePage.ts';
import {
  clearContextError,
  kubernetesContexts,
  kubernetesNoCurrentContext,
  setContextError,
} from './kubernetesContexts.ts';

test('knows whether a context is current', async () => {
  // Nothing is loaded yet, and an empty list has no current context.
  expect(get(kubernetesNoCurrentContext)).toBe(true);
  const context = { name: 'kind', cluster: 'kind', user: 'kind', currentContext: true };
  page.answer({ kubernetesGetDetailedContexts: async () => [context] });
  // The answer above has to be in place before this event, which makes the store load.
  window.dispatchEvent(new Event('extensions-already-started'));
  await expect.poll(() => get(kubernetesNoCurrentContext)).toBe(false);
  expect(get(kubernetesContexts)).toMatchObject([
    { name: 'kind', icon: expect.stringMatching(/^data:image/) },
  ]);
});

test('an error belongs to one context', () => {
  const contexts = ['kind-x', 'kind-y'].map(name => ({ name, cluster: '', user: '', currentContext: false }));
  const failed = setContextError(contexts, 'kind-x', new Error('refused'));
  expect(failed.map(({ error }) => error)).toEqual(['Error: refused', undefined]);
  // `kind-y` has no error, and clearing it must leave that of `kind-x`.
  expect(clearContextError(failed, 'kind-y')).toEqual(failed);
  expect(clearContextError(failed, 'kind-x')).toEqual(contexts);
  expect(clearContextError(failed)).toEqual(contexts);
});
