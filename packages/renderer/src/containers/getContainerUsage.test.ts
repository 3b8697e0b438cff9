/*
 * Checks that reclaimable file memory is subtracted under both field layouts: 700 - 200 = 500,
 * half of the limit of 1000.
 */
import { expect, test } from 'vitest';
import { getContainerUsage } from './getContainerUsage.ts';

test.each([
  ['the first version', { cache: 200, inactive_file: 150 }],
  ['the second version', { file: 250, inactive_file: 200 }],
])('files that the kernel keeps at hand take no memory, with %s of control groups', (_version, stats) => {
  const memory_stats = { usage: 700, limit: 1000, stats };
  // `JSON.parse` returns `any`, which lets this partial sample pass as full statistics.
  const sample = JSON.parse(JSON.stringify({ cpu_stats: {}, precpu_stats: {}, memory_stats }));
  expect(getContainerUsage(sample)).toEqual({ cpuPercent: 0, memoryPercent: 50, memoryBytes: 500 });
});
