/*
 * Checks that loading providers also registers for their status changes, that such a change brings
 * a new load, and that many changes at once bring few loads. The fake page answers from the
 * `providers` variable, so assigning to it sets what the next load returns. The callbacks captured
 * in `followed` stand in for the main process.
 */
import '../testing/fakePage.ts';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import { containerConnectionCount, providerInfos } from './providerInfos.ts';

function provider(
  internalId: string,
  ...connections: Pick<ProviderContainerConnectionInfo, 'type' | 'status'>[]
): ProviderInfo {
  return providerInfo({ internalId, containerConnections: connections.map(containerConnectionInfo) });
}

test('follows the status of each provider once, also of those that come later', async () => {
  const followed = new Map<string, () => void>();
  let providers = [provider('0', { type: 'docker', status: 'starting' })];
  page.answer({
    getProviderInfos: async () => providers,
    onDidUpdateProviderStatus: async (id, callback) => {
      expect([...followed.keys()]).not.toContain(id);
      followed.set(id, () => callback(provider(id)));
    },
  });
  window.dispatchEvent(new Event('system-ready'));
  await expect.poll(() => [...followed.keys()]).toEqual(['0']);

  providers = [
    provider('0', { type: 'docker', status: 'started' }, { type: 'docker', status: 'stopped' }),
    provider('1', { type: 'velkor', status: 'started' }, { type: 'docker', status: 'unknown' }),
  ];
  followed.get('0')?.();
  await expect.poll(() => get(providerInfos)).toHaveLength(2);
  expect([...followed.keys()]).toEqual(['0', '1']);
  // Of the four connections only the stopped one is left out: docker has one started and one
  // unknown, velkor one started.
  expect(get(containerConnectionCount)).toEqual({ velkor: 1, docker: 2 });

  // A restless engine must not keep the page busy.
  const load = vi.mocked(window.getProviderInfos);
  load.mockClear();
  providers = [];
  // The first call may load at once and the other 99 collapse into one load after the pause, which
  // makes two. If the pause from the earlier change still runs, all 100 become one.
  for (let change = 0; change < 100; change++) followed.get('0')?.();
  await expect.poll(() => get(providerInfos)).toEqual([]);
  expect(load.mock.calls.length).toBeLessThan(3);
});
