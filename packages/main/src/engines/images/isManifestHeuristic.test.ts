/*
 * Lays the few changed fields of each row over a base image that counts as a manifest list, and
 * asks for the guess under two engine types.
 */
import { expect, test } from 'vitest';
import type { VelkorImage } from '../client/LibvelkorApiExtension.ts';
import { isManifestHeuristic } from './isManifestHeuristic.ts';

/**
 * Both tags contain host/app, so the one digest counts 2 and the image passes in spite of its
 * history.
 */
const list: VelkorImage = {
  Id: 'abc',
  RepoTags: ['host/app:1', 'host/app:2'],
  RepoDigests: ['host/app@sha256:1'],
  History: ['host/app:1'],
  Labels: null,
  Created: 0,
  Size: 1000,
  VirtualSize: 1000,
};

test.each<[string, Partial<VelkorImage>, boolean]>([
  ['two tags of one digest', {}, true],
  ['a single tag with a history', { RepoTags: ['host/app:1'] }, false],
  ['a single tag without a history', { RepoTags: ['host/app:1'], History: [] }, true],
  ['labels', { Labels: { a: 'b' } }, false],
  ['the size of an image', { VirtualSize: 51_200 }, false],
  ['an unknown size', { VirtualSize: undefined }, false],
  ['no tags', { RepoTags: null }, false],
])('%s', (_, fields, expected) => {
  expect(isManifestHeuristic({ ...list, ...fields }, 'velkor')).toBe(expected);
  // For 'docker' the answer is false, whatever the fields hold.
  expect(isManifestHeuristic({ ...list, ...fields }, 'docker')).toBe(false);
});
