/*
 * Follows the volume sizes through one run: absent at first, measured on demand, renewed after a
 * pause and dropped at the end. The stubbed engine gives real sizes only when asked for them, so a
 * size in the rows comes from `VolumeSizes`.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { VolumeSizes, volumeListInfos, volumesStore } from './volumeListInfos.ts';

test('sizes are gathered only on demand, and measured again for as long as somebody looks at them', async () => {
  const engine = { engineId: 'docker', engineName: 'Docker' };
  // Gives `data` another `CreatedAt` in each listing. Its size must still be found, as sizes are
  // kept by engine and name.
  let writes = 0;
  let Size = 2_000_000;
  const volume = { Driver: 'local', Mountpoint: '/', Scope: 'local', containersUsage: [], ...engine };
  page.answer({
    listVolumes: async withSize => [
      {
        ...engine,
        Volumes: [
          {
            ...{ ...volume, Name: 'data', UsageData: { Size: withSize ? Size : -1, RefCount: 1 } },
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

  // Has to come before the first measurement, which sets the timer for the next one.
  vi.useFakeTimers();
  const sizes = new VolumeSizes();
  await sizes.fetchVolumeUsage();
  expect(rows()).toEqual([
    ['data', '2 MB', 'USED'],
    ['ffffffffffff', '0 B', 'UNUSED'],
  ]);

  // A busy engine tells of something each second.
  window.dispatchEvent(new Event('extensions-already-started'));
  page.send('volume-event');
  Size = 3_000_000;
  // Two seconds are less than the shortest pause of five, so the event reloads the list with the
  // size measured before.
  await vi.advanceTimersByTimeAsync(2000);
  expect(rows()[0]).toEqual(['data', '2 MB', 'USED']);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(rows()[0]).toEqual(['data', '3 MB', 'USED']);

  // Also ends the repetition; otherwise each measurement would set another timer and
  // `runAllTimersAsync` would find no end.
  sizes.dispose();
  page.send('volume-event');
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  expect(rows().map(([, size]) => size)).toEqual(['N/A', 'N/A']);
});
