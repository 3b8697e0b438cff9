/*
 * Checks how `readSettingsFile` starts from a file that is missing, unreadable or damaged. The
 * three must stay apart: a missing file is created, an unreadable one makes the call fail, and a
 * damaged one is copied before the defaults are used.
 */
import { readdir, readFile, stat, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { readSettingsFile } from './readSettingsFile.ts';

test('makes the file and its folder when there are none', async () => {
  const path = join(await createTemporaryFolder(), 'new', 'folder', 'settings.json');
  expect(await readSettingsFile(path, createTestHost())).toEqual({ settings: {}, notifications: [] });
  expect(await readFile(path, 'utf-8')).toBe('{}');
  expect((await stat(path)).mode & 0o777).toBe(0o600);
});

test('starts without a file that can’t be made', async () => {
  const folder = await createTemporaryFolder();
  // A link to nothing: reading through it says that the file is missing, but the folder can't be
  // made either.
  await symlink(join(folder, 'gone'), join(folder, 'new'));
  const reported = vi.spyOn(console, 'error').mockReturnValue();
  const path = join(folder, 'new', 'settings.json');
  expect(await readSettingsFile(path, createTestHost())).toEqual({ settings: {}, notifications: [] });
  expect(reported).toHaveBeenCalledWith(`Unable to create ${path}`, expect.any(Error));
  reported.mockRestore();
});

test('what can’t be read is not missing, and so is not replaced', async () => {
  const folder = await createTemporaryFolder();
  // The path is a folder, so reading fails with EISDIR. Only ENOENT counts as missing; taking this
  // for a missing file would mean writing `{}` over something that exists.
  await expect(readSettingsFile(folder, createTestHost())).rejects.toThrow(
    `Unable to read ${folder}: EISDIR`,
  );
});

// `null` and the list are valid JSON but no object, and the empty text is no JSON at all; all are
// treated alike.
test.each(['{"a": 1', 'null', '["a"]', ''])('sets a damaged file aside and says so: %s', async content => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'settings.json');
  await writeFile(path, content);
  const reported = vi.spyOn(console, 'error').mockReturnValue();

  const { settings, notifications } = await readSettingsFile(
    path,
    createTestHost({ now: () => new Date(1234) }),
  );
  // The suffix is the host's time in milliseconds, which is fixed at 1234 here.
  const backupPath = `${path}.backup-1234`;
  expect(settings).toEqual({});
  expect(notifications.map(({ body }) => body)).toEqual([
    `Configuration file located at \`${path}\` was invalid. Created a copy at \`${backupPath}\` and started with default settings.`,
  ]);
  expect(reported).toHaveBeenCalledWith(`Unable to parse ${path} file`, expect.any(SyntaxError));
  expect(await readFile(backupPath, 'utf-8')).toBe(content);
  // The damaged file is copied, not moved, so it is still in its place.
  expect(await readdir(folder)).toEqual(['settings.json', 'settings.json.backup-1234']);
  reported.mockRestore();
});
