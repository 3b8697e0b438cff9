/*
 * Lists a folder to the end, removes two of its files, and only then reads: what was described
 * before must still be readable, if only as nothing.
 */
import { rm, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { listContextFiles } from './listContextFiles.ts';
import type { SentFile } from './sendFiles.ts';

test('a file that goes before it is read is empty, and a link gives nothing of where it leads', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const folder = await createTemporaryFolder();
  const names = ['gone', 'gone.large', 'kept', 'link'];
  for (const name of names.slice(0, 3)) await writeFile(join(folder, name), name);
  // Above the piece size of 1 MiB, so this one is streamed, and its absence shows only while the
  // pieces are read, not when read() is called.
  await writeFile(join(folder, 'gone.large'), Buffer.alloc(2 * 1024 * 1024));
  await symlink('kept', join(folder, 'link'));
  // The whole list is taken before anything is removed; a file already gone by then would be left
  // out instead of being empty.
  const files: SentFile[] = await Readable.from(listContextFiles(folder, names)).toArray();
  for (const name of names.slice(0, 2)) await rm(join(folder, name));

  const contents = files.map(async file => [file.path, await text(Readable.from(await file.read()))]);
  expect(Object.fromEntries(await Promise.all(contents))).toEqual({
    ...{ gone: '', 'gone.large': '', kept: 'kept', link: '' },
  });
});
