/*
 * Checks that an extension can be updated only from the repository noted in its folder or, without
 * a note, from an image that matches the folder's name.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { hasOrigin, noteOrigin } from './extensionOrigin.ts';

test.each([
  ['acme/tool:1', 'docker.io/acme/tool:2', true],
  ['registry.example.com/acme/tool', 'acme/tool', false],
  // The folder of an older installation.
  [undefined, 'acme/tool:2', true],
  [undefined, 'stranger/tool:2', false],
])('installed from %s, it can be updated from %s: %s', async (installed, offered, expected) => {
  // The name that `toFolderName` gives for `acme/tool:2`; it decides the cases without a note.
  const folder = join(await createTemporaryFolder(), 'acmetool');
  await mkdir(folder);
  if (installed) await noteOrigin(folder, installed);
  expect(await hasOrigin(folder, offered)).toBe(expected);
});
