/*
 * Checks, with real files and a faked Windows, how ToolFinder locates and recognises a program on
 * the search path.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { ToolFinder } from './ToolFinder.ts';

test('on Windows, knows the copy that it has made for a user of any name', async () => {
  startFakeApi({ platform: 'win32' });
  const home = join(await createTemporaryFolder(), 'Jörg 博');
  const folder = join(home, 'AppData', 'Local', 'Microsoft', 'WindowsApps');
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'saw.exe'), '');
  vi.stubEnv('HOME', home);
  vi.stubEnv('PATH', `/nowhere:${folder}`);
  const finder = new ToolFinder(
    { name: 'saw', versionArguments: [], parseVersion: output => output },
    { path: join(home, 'saw.exe'), getStoragePath: () => undefined },
  );
  // `/nowhere` has no such file, so the second folder wins. The path differs from the download's,
  // so only the system-wide location can make it ours.
  expect(await finder.find('v1.0.0')).toEqual({
    version: '1.0.0',
    path: join(folder, 'saw.exe'),
    isOurs: true,
  });
});
