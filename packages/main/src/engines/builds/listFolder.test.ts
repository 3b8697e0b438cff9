/*
 * Checks what a listing makes of folders that vanish, both below its root and as the root itself.
 */
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { listFolder } from './listFolder.ts';

test('a folder that goes while it is listed is empty, but for the one that was asked for', async () => {
  const root = await createTemporaryFolder();
  for (const name of ['cache', 'src']) await mkdir(join(root, name, 'inner'), { recursive: true });
  const paths: string[] = [];
  for await (const path of listFolder(root)) {
    paths.push(path);
    // The listing waits at its `yield`, with `cache` named but not yet read, so `cache/inner`
    // never comes. Later rounds need `force`.
    await rm(join(root, 'cache'), { recursive: true, force: true });
  }
  expect(paths).toEqual(['cache', 'src', 'src/inner']);
  await expect(listFolder(join(root, 'cache')).next()).rejects.toThrow('ENOENT');
});
