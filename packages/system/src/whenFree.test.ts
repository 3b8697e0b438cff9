/*
 * Covers what waits on Windows until nobody has a file open: changing a file and removing a
 * folder. Refusals with EPERM are staged for single calls of `rename` and `rm`, after which the
 * real functions work on a temporary folder.
 */
import { writeFileSync } from 'node:fs';
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, test, vi } from 'vitest';
import { changeFile } from './changeFile.ts';
import { removeFolder } from './removeFolder.ts';

vi.mock('node:fs/promises', { spy: true });

const refuse = async (): Promise<never> => {
  throw Object.assign(new Error('operation not permitted'), { code: 'EPERM' });
};

beforeEach(() => {
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  // Vitest runs the returned function after each test, so the real platform is back even when one
  // fails.
  return () => platform.mockRestore();
});

test('on Windows a change waits for whoever has the file open, and keeps what they write', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'config');
  await writeFile(path, 'a');
  vi.mocked(rename)
    .mockImplementationOnce(refuse)
    .mockImplementationOnce(async () => {
      writeFileSync(path, 'b');
      return refuse();
    });
  await changeFile(path, text => (text?.endsWith('!') ? text : `${text}!`));
  expect(await readFile(path, 'utf-8')).toBe('b!');
  expect(await readdir(folder)).toEqual(['config']);
});

test('on Windows a folder is removed once nobody has a file in it open', async () => {
  const folder = await createTemporaryFolder();
  await mkdir(join(folder, 'machine', 'disks'), { recursive: true });
  vi.mocked(rm).mockImplementationOnce(refuse);
  await removeFolder(join(folder, 'machine'));
  // By now the folder is gone, which `force` lets pass as done.
  await removeFolder(join(folder, 'machine'));
  expect(await readdir(folder)).toEqual([]);
});
