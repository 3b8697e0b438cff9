import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { fetchVolumeUsage, volumeListInfos, volumesStore } from './volumeListInfos.ts';

test('sizes are gathered only on demand, and forgotten with the next list: a volume may be full by then', async () => {
  const engine = { engineId: 'docker', engineName: 'Docker' };
  let writes = 0;
  const volume = { Driver: 'local', Mountpoint: '/', Scope: 'local', containersUsage: [], ...engine };
  page.answer({
    listVolumes: async withSize => [
      {
        ...engine,
        Volumes: [
          {
            ...{ ...volume, Name: 'data', UsageData: { Size: withSize ? 2_000_000 : -1, RefCount: 1 } },
            // Docker takes the last change of its folder for the creation of a volume.
            CreatedAt: new Date(++writes * 1000).toISOString(),
          },
          { ...volume, Name: 'f'.repeat(64), UsageData: { Size: withSize ? 0 : -1, RefCount: 0 } },
        ],
      },
    ],
  });
  const rows = () =>
    get(volumeListInfos).map(({ shortName, humanSize, status }) => [shortName, humanSize, status]);

  await volumesStore.reload();
  expect(rows().map(([, size]) => size)).toEqual(['N/A', 'N/A']);

  await fetchVolumeUsage();
  expect(rows()).toEqual([
    ['data', '2 MB', 'USED'],
    ['ffffffffffff', '0 B', 'UNUSED'],
  ]);
  volumeListInfos.set([]);

  vi.useFakeTimers();
  window.dispatchEvent(new Event('extensions-already-started'));
  page.send('volume-event');
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  expect(rows().map(([, size]) => size)).toEqual(['N/A', 'N/A']);
});
