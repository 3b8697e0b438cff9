/*
 * Checks the folder names derived from image references: tag, digest and punctuation go, a
 * registry's port stays, and a reference that leaves no letter or digit throws.
 */
import { expect, test } from 'vitest';
import { toFolderName } from './toFolderName.ts';

test.each([
  ['acme/tools', 'acmetools'],
  [' registry.example.com/tools:1.2 ', 'registryexamplecomtools'],
  ['localhost:5000/tools', 'localhost5000tools'],
  ['localhost:5000/tools:latest', 'localhost5000tools'],
  [`acme/tools:1@sha256:${'a'.repeat(64)}`, 'acmetools'],
])('%s is installed in %s', (image, folder) => {
  expect(toFolderName(image)).toBe(folder);
});

test.each(['', ':1.0', '../..'])('"%s" names no folder', image => {
  expect(() => toFolderName(image)).toThrow(`Invalid image name ${image}.`);
});
