/*
 * Runs findImageByName against one fixed list of images and compares just the tag of the result,
 * so a case that expects undefined means that no image matched.
 */
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { expect, test } from 'vitest';
import { findImageByName } from './findImageByName.ts';

const images = [
  ['redis-stack:latest'],
  ['redis:7', 'redis:latest'],
  ['docker.io/library/nginx:latest'],
  ['localhost:5000/app:latest'],
  [],
].map(
  (RepoTags, index): EngineImageInfo => ({
    ...{ engineId: 'docker.default', engineName: 'Docker', engineType: 'docker' },
    ...{ Id: `${index}`, RepoTags, RepoDigests: [`app@sha256:${index}`] },
    ...{ Digest: '', Created: 1, Size: 1, isManifest: false },
  }),
);

test.each([
  [['redis'], 'redis:latest'],
  [['redis:7'], 'redis:7'],
  [['red'], undefined],
  [['redis:6'], undefined],
  [['docker.io/redis'], 'redis:latest'],
  [['nginx'], 'docker.io/library/nginx:latest'],
  [['localhost:5000/app'], 'localhost:5000/app:latest'],
  [['app'], undefined],
  [['app@sha256:4'], '<none>'],
  [['app:1.0@sha256:4'], '<none>'],
  [['app', 'localhost:5000/app'], 'localhost:5000/app:latest'],
])('%s finds %s', (names, tag) => {
  expect(findImageByName(images, names)?.tag).toBe(tag);
});
