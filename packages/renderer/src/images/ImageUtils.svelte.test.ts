/*
 * Checks which record getImageInfoUI finds for the ways in which a container may write its image's
 * name, with "web:3" as a name that the image lacks.
 */
import '../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { sampleImage } from '../testing/sampleImage.ts';
import { ImageUtils } from './ImageUtils.ts';

test.each([
  ['web', 'latest'],
  ['docker.io/library/web:2', '2'],
  ['web@sha256:7', 'latest'],
  ['web:3', undefined],
])('a container that was made from %s leads to the tag %s', (name, tag) => {
  const image = sampleImage({ RepoTags: ['web:latest', 'web:2'], RepoDigests: ['web@sha256:7'] });
  expect(new ImageUtils().getImageInfoUI(image, btoa(name))?.tag).toBe(tag);
});
