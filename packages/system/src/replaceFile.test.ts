/*
 * Exercises writing and changing a file on a real disk: what becomes of permissions, owner and
 * group, of a write that fails halfway, and of temporary files that a killed process leaves
 * behind. Where a test needs other rights, a lower size limit or a process that dies, it hands a
 * small program as text to a second Node.js process. Several tests end by listing the folder, so a
 * temporary file left there makes them fail.
 */
import { execFile, spawn } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import {
  chmod,
  chown,
  mkdir,
  open,
  readdir,
  readFile,
  stat,
  symlink,
  utimes,
  writeFile,
} from 'node:fs/promises';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { removeAbandonedFiles, removeAbandonedFolders, temporaryPath } from './abandonedFiles.ts';
import { changeFile } from './changeFile.ts';
import { replaceFile } from './replaceFile.ts';

test('a file keeps its permissions, and one that is new is for its owner only', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'config');
  const mode = async (): Promise<number> => (await stat(path)).mode & 0o777;
  await replaceFile(path, 'first');
  expect(await mode()).toBe(0o600);
  await chmod(path, 0o640);
  await replaceFile(path, 'ä', { encoding: 'latin1' });
  expect(await readFile(path, 'latin1')).toBe('ä');
  expect(await mode()).toBe(0o640);
  await replaceFile(path, 'third', { mode: 0o600 });
  expect(await mode()).toBe(0o600);
});

test('a file for which there isn’t enough room stays as it was', async () => {
  const path = join(await createTemporaryFolder(), 'settings.json');
  await writeFile(path, 'former');
  const program = `
    const { replaceFile } = await import(${JSON.stringify(join(import.meta.dirname, 'replaceFile.ts'))});
    await replaceFile(${JSON.stringify(path)}, 'x'.repeat(9000));`;
  // As on a full disk, a part of it can still be written.
  const limited = `trap '' XFSZ; ulimit -f 8; exec "$0" --input-type=module --eval "$1"`;
  // `bash` counts the limit in blocks of 1024 bytes: 8 of them are 8192, fewer than the 9000 to be
  // written. Since XFSZ is ignored, also after `exec`, the write fails with EFBIG instead of
  // ending the process, and the cleanup can run.
  await expect(promisify(execFile)('bash', ['-c', limited, process.execPath, program])).rejects.toThrow(
    'EFBIG',
  );
  expect(await readFile(path, 'utf-8')).toBe('former');
  expect(await readdir(join(path, '..'))).toEqual(['settings.json']);
});

test.each([
  ['a write-protected file stays as it was', 0o444, 'former'],
  ['a file that belongs to somebody else still does', 0o666, 'new'],
])('%s', async (_behaviour, mode, content) => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'config');
  await writeFile(path, 'former');
  await chmod(path, mode);
  // When the administrator runs the test, the program goes on as user 65534, who must be able to
  // create the temporary file here.
  await chmod(folder, 0o777);
  const { uid, gid } = await stat(path);
  const program = `
    const { replaceFile } = await import(${JSON.stringify(join(import.meta.dirname, 'replaceFile.ts'))});
    // For the system's administrator nothing is protected.
    if (process.getuid() === 0) process.setuid(65534);
    await replaceFile(${JSON.stringify(path)}, 'new').catch(({ code }) => console.log(code));`;
  const run = promisify(execFile)(process.execPath, ['--input-type=module', '--eval', program]);
  expect((await run).stdout).toBe(content === 'new' ? '' : 'EACCES\n');
  expect(await readFile(path, 'utf-8')).toBe(content);
  // A rename would make that user the owner, so `replaceFile` writes into the existing file when
  // `chown` is refused.
  expect(await stat(path)).toMatchObject({ uid, gid });
  expect(await readdir(folder)).toEqual(['config']);
});

// Only the system's administrator can give a file to a group of others.
test.runIf(process.getuid?.() === 0)(
  'a file whose group isn’t one of the user’s is never empty, and no other group may do more with it',
  async () => {
    const folder = await createTemporaryFolder();
    const path = join(folder, 'config');
    await writeFile(path, 'former');
    await chmod(path, 0o664);
    for (const file of [folder, path]) await chown(file, 65534, 0);
    // Who reads it meanwhile gets the whole text.
    const reader = await open(path);
    // The groups are given up before the user, since `setuid` takes away the right to change them.
    const program = `
      const { replaceFile } = await import(${JSON.stringify(join(import.meta.dirname, 'replaceFile.ts'))});
      process.setgroups([]);
      process.setgid(65534);
      process.setuid(65534);
      await replaceFile(${JSON.stringify(path)}, 'new');`;
    await promisify(execFile)(process.execPath, ['--input-type=module', '--eval', program]);
    // An open file still leads to the former content after a rename has put another in its place.
    // Had the text been written into the same file, 'new' would come here.
    expect(await reader.readFile('utf-8')).toBe('former');
    await reader.close();
    expect(await readFile(path, 'utf-8')).toBe('new');
    // Group 0 can't be kept, so the group's 6 is cut down to what everybody has, 4: 0o664 becomes
    // 0o644.
    expect((await stat(path)).mode & 0o777).toBe(0o644);
  },
);

test('what another program writes during a change is changed, and not lost', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'config');
  await writeFile(path, 'a');
  const others = ['b', 'c'];
  // Has to run three times: 'a' and 'b' are overtaken by 'b' and 'c', and the third time nothing
  // more is written in between, so 'c!' stays.
  await changeFile(path, text => {
    const other = others.shift();
    if (other) writeFileSync(path, other);
    return `${text}!`;
  });
  expect(await readFile(path, 'utf-8')).toBe('c!');
  expect(await readdir(folder)).toEqual(['config']);
});

/** Names as a process gives them that is then killed. */
async function leaveBehind(...paths: string[]): Promise<string[]> {
  const program = `
    const { temporaryPath } = await import(${JSON.stringify(join(import.meta.dirname, 'abandonedFiles.ts'))});
    console.log(JSON.stringify(${JSON.stringify(paths)}.map(temporaryPath)));
    process.kill(process.pid, 'SIGKILL');`;
  // `spawn` is used because the promise of `execFile` would be rejected for a process that a
  // signal ends.
  const killed = spawn(process.execPath, ['--input-type=module', '--eval', program]);
  return JSON.parse(await text(killed.stdout));
}

test('only what killed processes have left behind is removed, and nothing of the user’s', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'config');
  const [abandoned = '', ofOther = '', layer = ''] = await leaveBehind(path, `${path}.json`, `${path}-layer`);
  // In a sandbox, the process that was killed had the number that this one has.
  const ofSameNumber = temporaryPath(path);
  // The parent process is still running, so this file has to stay however old it is.
  const ofRunning = temporaryPath(path).replace(`-${process.pid}-`, `-${process.ppid}-`);
  // On Linux process numbers end at 4194304, so no running process protects the names with
  // 99999999. Their endings must do.
  const ofUser = ['', '.velkor-99999999-backup', '.velkor-tmp-99999999-backup'].map(end => path + end);
  const folderOfUser = `${path}.velkor-99999999-x1`;
  for (const file of [abandoned, ofOther, ofSameNumber, ofRunning, ...ofUser]) await writeFile(file, 'token');
  for (const data of [layer, folderOfUser]) {
    await mkdir(data);
    await writeFile(join(data, 'file'), 'data');
  }
  // Comes before `current` and `stray` are made, which stay recent. `ofSameNumber` bears the same
  // process number as `current`, so its age is what tells them apart.
  for (const name of await readdir(folder)) await utimes(join(folder, name), 0, 0);
  const current = temporaryPath(path);
  await writeFile(current, 'is being written');
  // Nothing that somebody else puts into a common folder keeps the rest there.
  const stray = temporaryPath(join(folder, 'a'));
  await symlink('/nowhere', stray);

  const kept = [...ofUser, folderOfUser, ofRunning, current, stray];
  const left = async () => (await readdir(folder)).map(name => join(folder, name)).toSorted();
  await removeAbandonedFiles(path);
  // Cleaning up for `config` spares what belongs to `config.json`, and the abandoned folder. The
  // cleanup of the whole folder then takes both.
  expect(await left()).toEqual([...kept, ofOther, layer].toSorted());
  await removeAbandonedFolders(folder);
  expect(await left()).toEqual(kept.toSorted());
});
