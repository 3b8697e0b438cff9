/*
 * Checks that an interrupted installation or removal leaves no half extension behind. One test
 * kills a real process before a chosen change to the folders, lets `endInterruptedInstallations`
 * clean up and reads which version is there. The other makes a deletion fail once and sees the
 * rest go with the next cleanup.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { endInterruptedInstallations, removeInstallation } from './InstallationFolder.ts';

// With `spy` the real functions still run, so only the one call mocked below fails.
vi.mock('node:fs/promises', { spy: true });

/** Puts a new version in place, and is killed before it changes a folder for the given time. */
const INSTALL = `
import files, { mkdir, writeFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
const [, module, plugins, changes] = process.argv;
let left = Number(changes);
for (const name of ['mkdtemp', 'mkdir', 'rename', 'rm']) {
  const change = files[name];
  files[name] = (...args) => (--left < 0 ? process.kill(process.pid, 'SIGKILL') : change(...args));
}
syncBuiltinESMExports();
const { InstallationFolder } = await import(module);
const folder = await InstallationFolder.create(plugins);
const extension = join(folder.image, 'extension');
await mkdir(extension, { recursive: true });
for (const file of ['a', 'b']) await writeFile(join(extension, file), 'new');
await folder.putInPlace(extension, join(plugins, 'tool'));
await folder.dispose();`;

// The changes in order: `mkdtemp`, `mkdir` for the image, `mkdir` for the former version, its move
// there, the new one's move into place, the move to `replaced`, `rm`. After 4 the place is empty
// and the old version is brought back; from 5 on the new one is there and stays; 7 lets the
// process finish.
test.concurrent.each([
  [0, 'old'],
  [1, 'old'],
  [2, 'old'],
  [3, 'old'],
  [4, 'old'],
  [5, 'new'],
  [6, 'new'],
  [7, 'new'],
])('killed after %d changes, an installation leaves the %s version whole', async (changes, expected) => {
  const plugins = await mkdtemp(join(tmpdir(), 'velkor-plugins-'));
  await mkdir(join(plugins, 'tool'));
  for (const file of ['a', 'b']) await writeFile(join(plugins, 'tool', file), 'old');
  const module = pathToFileURL(join(import.meta.dirname, 'InstallationFolder.ts')).href;
  // With `--eval` there is no script path in `process.argv`, so the module is its second entry.
  const args = ['--input-type=module', '--eval', INSTALL, module, plugins, String(changes)];
  const [code, signal] = await once(spawn(process.execPath, args, { stdio: 'inherit' }), 'exit');
  expect(code ?? signal).toBe(changes === 7 ? 0 : 'SIGKILL');

  await endInterruptedInstallations(plugins);
  const files = await readdir(plugins, { recursive: true });
  const versions = await Promise.all(['a', 'b'].map(file => readFile(join(plugins, 'tool', file), 'utf-8')));
  // Deleted before the assertions below, so that it goes even if they fail.
  await rm(plugins, { recursive: true });
  expect(files.sort()).toEqual(['tool', 'tool/a', 'tool/b']);
  expect(versions).toEqual([expected, expected]);
});

test('an extension of which a file is in use, which Windows doesn’t delete, goes whole, and its files with the next start', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const plugins = await createTemporaryFolder();
  await mkdir(join(plugins, 'tool'));
  await writeFile(join(plugins, 'tool', 'package.json'), '{}');
  // Fails the `rm` in `dispose`; the later one in `endInterruptedInstallations` works again.
  vi.mocked(rm).mockRejectedValueOnce(new Error('EPERM: operation not permitted, unlink'));
  await removeInstallation(join(plugins, 'tool'));
  expect(await readdir(plugins)).toEqual([expect.stringMatching(/^\.installing-/)]);
  await endInterruptedInstallations(plugins);
  expect(await readdir(plugins)).toEqual([]);
  // Removing what is already gone must not fail.
  await removeInstallation(join(plugins, 'tool'));
  log.mockRestore();
});
