/*
 * Checks the provider that `init` creates for each kind of answer about the binary, and that it
 * can be had only between `init` and `dispose`.
 */
import { startFakeApi } from '@velkor-desktop/api/testing';
import { expect, test } from 'vitest';
import { VelkorProvider } from './VelkorProvider.ts';

test.each([
  ['installed', { version: '5.1.2' }],
  ['not-installed', undefined],
  ['unknown', new Promise<undefined>(() => {})],
])('has a provider that is %s, however slow the engine’s program is', async (status, info) => {
  const api = startFakeApi();
  // The promise of the third case never settles, so `init` has to stop waiting by itself.
  const velkorProvider = new VelkorProvider({ getBinaryInfo: async () => info });
  expect(() => velkorProvider.provider).toThrow('Velkor provider not initialized');
  await velkorProvider.init();
  expect(api.providers).toEqual([velkorProvider.provider]);
  expect(velkorProvider.provider).toMatchObject({ id: 'velkor', status });
  expect(velkorProvider.provider.links[2]?.title).toBe('Docker compatibility guide');

  velkorProvider.dispose();
  // The second call finds no provider and has to do nothing.
  velkorProvider.dispose();
  expect(api.providers).toEqual([]);
  expect(() => velkorProvider.provider).toThrow('Velkor provider not initialized');
});
