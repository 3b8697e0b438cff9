/*
 * Gives describeVolume volumes with one source each and compares the whole record, so an
 * additional title would fail a case, too.
 */
import type { V1Volume } from '@kubernetes/client-node';
import { expect, test } from 'vitest';
import { describeVolume } from './describeVolume.ts';

// The first fibre channel case has both sorts of names and shows that the wwids win; the second
// shows that a lun of 0 counts as given.
test.each<[Omit<V1Volume, 'name'>, Record<string, string>]>([
  [{ configMap: { name: 'settings' } }, { ConfigMap: 'settings' }],
  [{ emptyDir: {} }, { 'Empty Directory': 'Medium: Default' }],
  [
    { emptyDir: { medium: 'Memory', sizeLimit: '1Gi' } },
    { 'Empty Directory': 'Medium: Memory • Size Limit: 1Gi' },
  ],
  [{ fc: { wwids: ['a', 'b'], targetWWNs: ['c'], lun: 1 } }, { 'Fibre Channel': 'WWIDS: a, b' }],
  [{ fc: { targetWWNs: ['c'], lun: 0 } }, { 'Fibre Channel': 'WWNs: c LUN: 0' }],
  [{ projected: {} }, { Projected: '' }],
])('a volume from %j', (source, expected) => {
  expect(describeVolume({ name: 'data', ...source })).toEqual(expected);
});
