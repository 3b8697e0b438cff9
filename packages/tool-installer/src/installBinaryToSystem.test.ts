/*
 * Installs and deletes programs with real commands, while a temporary folder stands in for
 * `/usr/local/bin`. Each test starts the fake API before it creates a `TestSystem`, because that
 * puts its own `exec` into the fake started last. Results are read from the disk, and `askedFor`
 * shows which commands wanted administrator rights. Where a test stubs `HOME`, the Windows folder
 * for programs lies in a temporary folder as well.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFile, link, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { deleteExecutableAsAdmin, deleteFile } from './deleteProgram.ts';
import { installBinaryToSystem } from './installBinaryToSystem.ts';
import { TestSystem } from './testing/TestSystem.ts';

const target = '/usr/local/bin/saw';

async function createProgram(folderName = 'storage'): Promise<string> {
  const folder = join(await createTemporaryFolder(), folderName);
  await mkdir(folder);
  await writeFile(join(folder, 'saw'), 'program');
  return join(folder, 'saw');
}

test.each(['linux', 'darwin'] as const)(
  'on %s: copies with rights that the user is asked for once',
  async platform => {
    startFakeApi({ platform });
    const system = await TestSystem.create();
    const program = await createProgram();
    // `askedFor` holds the words joined by spaces, before paths are mapped to the test's folder,
    // so the expected lines name `/usr/local/bin`. Linux copies straight onto the target, macOS
    // makes a copy beside it and moves that into place.
    const [umask, copy] =
      platform === 'linux'
        ? ['/bin/sh -c umask 022', `cp -f ${program} ${target}`]
        : [
            `umask 022 && trap rm -f ${target}.new EXIT`,
            `cp -f ${program} ${target}.new && mv -f ${target}.new ${target}`,
          ];

    expect(await installBinaryToSystem(program, 'saw')).toBe(target);
    expect(await readFile(join(system.folder, 'saw'), 'utf-8')).toBe('program');
    // Without the folder, the second run skips the check for space and puts `mkdir -p` into the
    // same request, so the rights are still asked for once.
    await rm(system.folder, { recursive: true });
    await installBinaryToSystem(program, 'saw');
    expect(await readFile(join(system.folder, 'saw'), 'utf-8')).toBe('program');
    // The temporary name differs from run to run, so it becomes `.new` before the comparison.
    expect(system.askedFor.map(line => line.replaceAll(/\.velkor-tmp-[\w-]+/g, '.new'))).toEqual([
      `${umask} && ${copy}`,
      `${umask} && mkdir -p /usr/local/bin && ${copy}`,
    ]);
  },
);

test('on macOS: gives an update a file of its own, since programs are known by theirs', async () => {
  startFakeApi({ platform: 'darwin' });
  const system = await TestSystem.create();
  const path = join(system.folder, 'saw');
  await writeFile(path, 'old');
  // The hard link keeps hold of the former file: had the update been written into it, `saw-former`
  // would read `program` too.
  await link(path, `${path}-former`);
  await installBinaryToSystem(await createProgram(), 'saw');
  expect(await readFile(`${path}-former`, 'utf-8')).toBe('old');
  expect(await readFile(path, 'utf-8')).toBe('program');
  // As where the former program is locked.
  await system.addProgram('mv', 'exit 1', system.otherFolder);
  await expect(installBinaryToSystem(await createProgram(), 'saw')).rejects.toThrow();
  // The failed `mv` ends the shell, whose `trap` then removes the temporary copy.
  expect(await readdir(system.folder)).toEqual(['saw', 'saw-former']);
});

test.each(['linux', 'darwin'] as const)(
  'on %s: runs nothing that a folder is named after',
  async platform => {
    startFakeApi({ platform });
    const system = await TestSystem.create();
    // Unquoted, this name would make the shell end the command at `;` and run `touch`.
    const program = await createProgram('my "data"; $(touch evil) &&');
    await installBinaryToSystem(program, 'saw');
    expect(await readFile(join(system.folder, 'saw'), 'utf-8')).toBe('program');
  },
);

test.each(['linux', 'win32'] as const)('on %s: replaces a program that runs', async platform => {
  startFakeApi({ platform });
  const system = await TestSystem.create();
  const home = await createTemporaryFolder();
  vi.stubEnv('HOME', home);
  const appFolder = join(home, 'AppData', 'Local', 'Microsoft', 'WindowsApps');
  await mkdir(appFolder, { recursive: true });
  const path = platform === 'linux' ? join(system.folder, 'saw') : join(appFolder, 'saw.exe');
  // It takes a real binary: Linux refuses writes to an executable that runs, while a script is
  // merely read by its interpreter.
  await copyFile('/usr/bin/sleep', path);
  const running = spawn(path, ['60']);
  onTestFinished(() => void running.kill());
  await once(running, 'spawn');
  await installBinaryToSystem(await createProgram(), 'saw');
  expect(await readFile(path, 'utf-8')).toBe('program');
  await installBinaryToSystem(await createProgram(), 'saw');
  // Neither a temporary copy nor a former program may stay behind.
  expect(await readdir(dirname(path))).toEqual([basename(path)]);
});

test('on Windows: copies into a folder of the user, which needs no rights', async () => {
  startFakeApi({ platform: 'win32' });
  const system = await TestSystem.create();
  const home = await createTemporaryFolder();
  vi.stubEnv('HOME', home);
  await mkdir(join(home, 'AppData', 'Local', 'Microsoft', 'WindowsApps'), { recursive: true });
  const installed = await installBinaryToSystem(await createProgram(), 'saw');
  expect(installed).toBe(join(home, 'AppData', 'Local', 'Microsoft', 'WindowsApps', 'saw.exe'));
  expect(await readFile(installed, 'utf-8')).toBe('program');
  // The copy is made with Node's file functions, not by a command that needs rights.
  expect(system.askedFor).toEqual([]);
});

test('keeps the former program when the user refuses, or the disk is full', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  startFakeApi();
  const system = await TestSystem.create();
  const program = await createProgram();
  await writeFile(join(system.folder, 'saw'), 'old');

  system.givesRights = false;
  await expect(installBinaryToSystem(program, 'saw')).rejects.toThrow('Request dismissed');
  system.givesRights = true;
  // This `df` is found before the real one, as `folder` comes first in `PATH`. It reports 0 free
  // blocks, too few for the 7 bytes of `program`, which the message rounds up to 1 MB.
  await system.addProgram(
    'df',
    'echo "Filesystem 1024-blocks Used Available Capacity Mounted on"; echo "/dev/a b 9 9 0 100% /"',
  );
  await expect(installBinaryToSystem(program, 'saw')).rejects.toThrow(
    'There is not enough space left in /usr/local/bin: 1 MB are needed',
  );
  expect(await readFile(join(system.folder, 'saw'), 'utf-8')).toBe('old');
  log.mockRestore();
});

test('deleting succeeds when nothing was there, but not when the user refuses', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  startFakeApi();
  const system = await TestSystem.create();
  // `rm` fails here for lack of a file, yet the error is dropped because `isThere` then finds
  // nothing either.
  await deleteExecutableAsAdmin(target);
  await deleteFile('/nowhere/saw');

  await writeFile(join(system.folder, 'saw'), 'program');
  system.givesRights = false;
  await expect(deleteExecutableAsAdmin(target)).rejects.toThrow('Request dismissed');
  system.givesRights = true;
  await deleteExecutableAsAdmin(target);
  await expect(readFile(join(system.folder, 'saw'))).rejects.toThrow('ENOENT');
  log.mockRestore();
});

test('on Windows, deleting a program that runs fails, although the command says nothing', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  startFakeApi({ platform: 'win32' });
  const system = await TestSystem.create();
  const program = await createProgram();
  await system.addProgram('del', 'exit 0');
  // The path is a real one, not below `/usr/local/bin`, since `existsSync` looks at the disk
  // without the mapping that `exec` applies.
  await expect(deleteExecutableAsAdmin(program)).rejects.toThrow(`${program} is in use`);
  await system.addProgram('del', 'rm "$1"');
  await deleteExecutableAsAdmin(program);
  log.mockRestore();
});
