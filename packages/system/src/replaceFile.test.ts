import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { chmod, mkdir, readdir, readFile, stat, symlink, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { removeAbandonedFiles, temporaryPrefix } from './abandonedFiles.ts';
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
  await expect(promisify(execFile)('bash', ['-c', limited, process.execPath, program])).rejects.toThrow(
    'EFBIG',
  );
  expect(await readFile(path, 'utf-8')).toBe('former');
  expect(await readdir(join(path, '..'))).toEqual(['settings.json']);
});

test('what another program writes during a change is changed, and not lost', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'config');
  await writeFile(path, 'a');
  const others = ['b', 'c'];
  await changeFile(path, text => {
    const other = others.shift();
    if (other) writeFileSync(path, other);
    return `${text}!`;
  });
  expect(await readFile(path, 'utf-8')).toBe('c!');
  expect(await readdir(folder)).toEqual(['config']);
});

test('only what killed processes have left behind is removed', async () => {
  const folder = await createTemporaryFolder();
  const killed = spawn('true');
  await once(killed, 'exit');
  const kept = ['config', 'config.1735689600', 'config.velkor-backup', `config.velkor-${process.ppid}-x1`];
  // In a sandbox, the process that was killed had the number that this one has.
  const abandoned = [`config.velkor-${killed.pid}-x1`, `config.velkor-${process.pid}-x1`];
  await mkdir(join(folder, `layer.velkor-${killed.pid}-x1`));
  for (const name of [...kept, ...abandoned]) await writeFile(join(folder, name), 'token');
  for (const name of await readdir(folder)) await utimes(join(folder, name), 0, 0);
  // Nothing that somebody else puts into a common folder keeps the rest there.
  const stray = `a.velkor-${killed.pid}-x1`;
  await symlink('/nowhere', join(folder, stray));
  const current = `${temporaryPrefix('config')}x2`;
  await writeFile(join(folder, current), 'is being written');

  await removeAbandonedFiles(folder);
  expect(await readdir(folder)).toEqual([stray, ...kept, current].sort());
});
