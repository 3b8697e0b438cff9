/*
 * Plays Windows, where a rename fails with EPERM while somebody has the file open, and checks that
 * `changeFile` tries again and starts from the newest text.
 */
import { writeFileSync } from 'node:fs';
import { readdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { changeFile } from './changeFile.ts';

vi.mock('node:fs/promises', { spy: true });

test('on Windows a change waits for whoever has the file open, and keeps what they write', async () => {
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => platform.mockRestore());
  const folder = await createTemporaryFolder();
  const path = join(folder, 'config');
  await writeFile(path, 'a');
  const refuse = async (): Promise<never> => {
    throw Object.assign(new Error('operation not permitted'), { code: 'EPERM' });
  };
  vi.mocked(rename)
    .mockImplementationOnce(refuse)
    .mockImplementationOnce(async () => {
      writeFileSync(path, 'b');
      return refuse();
    });
  // The third rename is the real one. By then the file holds 'b', so the change has to be made
  // anew: 'a!' from the first reading would throw away the other program's text.
  await changeFile(path, text => (text?.endsWith('!') ? text : `${text}!`));
  expect(await readFile(path, 'utf-8')).toBe('b!');
  expect(await readdir(folder)).toEqual(['config']);
});
