/*
 * Checks how managed preferences are read from the property lists of the machine and of one user,
 * away from the system's own folders. A temporary folder stands for the machine's preferences, its
 * subfolder `tester` for the user's, and a shell script that prints the file it is given for the
 * converter. Tests place their lists with `install`, then read them through a subclass that looks
 * for the converter in the same folder.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, test, vi } from 'vitest';
import { ApplicationDirectories } from '../directories/ApplicationDirectories.ts';
import { product } from '../product/product.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { MacManagedPreferences } from './MacManagedPreferences.ts';

let folder: string;

beforeEach(async () => {
  folder = await createTemporaryFolder();
  // Has to exist before `install` writes into it, as writing a file doesn't create its folder.
  await mkdir(join(folder, 'tester'));
  // Stands for the system's converter; the property lists here are JSON already.
  await writeFile(join(folder, 'plutil'), '#!/bin/sh\n[ "$*" = "-convert json -o - $5" ] && cat "$5"\n', {
    mode: 0o700,
  });
});

class Directories extends ApplicationDirectories {
  override getManagedPreferencesDir(userName = ''): string {
    // An empty name yields the folder itself, which is the machine's.
    return join(folder, userName);
  }
}

/**
 * A name other than `plutil` leads to no file, so the conversion can't start.
 */
function createPreferences(plutil = 'plutil'): MacManagedPreferences {
  const directories = new Directories({ configuration: folder, data: folder, managedDefaults: folder });
  const preferences = new (class extends MacManagedPreferences {
    protected override readonly plutilPath = join(folder, plutil);
  })(directories, createTestHost({ platform: 'darwin' }), product);
  return preferences;
}

const install = (subfolder: string, content: unknown): Promise<void> =>
  writeFile(join(folder, subfolder, `${product.appId}.plist`), JSON.stringify(content));

test('takes locks from the machine’s preferences alone', async () => {
  await install('', { 'a.b': 1, locked: ['a.b'] });
  // This lock has to vanish: `c.d` arrives as a value, but not among the locks.
  await install('tester', { 'c.d': 2, locked: ['c.d'] });
  expect(await createPreferences().getSettings()).toEqual({
    defaults: { 'a.b': 1 },
    user: { 'c.d': 2 },
    locked: ['a.b'],
  });
});

test('without property lists there is nothing, and nothing to report', async () => {
  const reported = vi.spyOn(console, 'error');
  expect(await createPreferences().getSettings()).toEqual({ defaults: {}, user: {}, locked: [] });
  expect(reported).not.toHaveBeenCalled();
  reported.mockRestore();
});

// In the first case the valid `a.b` is dropped along with the bad lock. In the last the content is
// fine, and only the converter is missing.
test.each([
  {
    content: { 'a.b': 1, locked: 'a.b' },
    message: 'Managed preference locks must contain an array of strings',
  },
  { content: ['a.b'], message: 'Managed preferences must contain a dictionary' },
  { content: { 'a.b': 1 }, plutil: 'missing', message: 'ENOENT' },
])('ignores a property list as a whole and reports it: $message', async ({ content, plutil, message }) => {
  await install('', content);
  const reported = vi.spyOn(console, 'error').mockReturnValue();
  expect(await createPreferences(plutil).getSettings()).toEqual({ defaults: {}, user: {}, locked: [] });
  // Once, although the user's list is absent in each case: a missing list adds no report of its
  // own.
  expect(reported).toHaveBeenCalledExactlyOnceWith(
    `[Managed-by]: Failed to read managed preferences from ${join(folder, `${product.appId}.plist`)}:`,
    expect.objectContaining({ message: expect.stringContaining(message) }),
  );
  reported.mockRestore();
});
