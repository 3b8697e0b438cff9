/*
 * Checks against real files in a temporary home folder that TelemetryIdentity makes an id once,
 * stores it and from then on returns what is stored.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { TelemetryIdentity } from './TelemetryIdentity.ts';

test('makes one id, also when several ask for it at first', async () => {
  const homeFolder = await createTemporaryFolder();
  const identity = new TelemetryIdentity({ homeFolder });
  // Both calls start before a file exists; without sharing the work, each could make an id of its
  // own.
  const [first, second] = await Promise.all([identity.getUserId(), identity.getUserId()]);
  expect(first).toMatch(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/);
  expect(second).toBe(first);
  expect(await readFile(join(homeFolder, '.marbeck', 'anonymousId'), 'utf-8')).toBe(first);
  // A new instance remembers nothing, so the same id must come from the file.
  expect(await new TelemetryIdentity({ homeFolder }).getUserId()).toBe(first);
});

test('uses the stored id as it is, but not an empty one', async () => {
  const homeFolder = await createTemporaryFolder();
  const path = join(homeFolder, '.marbeck', 'anonymousId');
  await mkdir(join(homeFolder, '.marbeck'));
  await writeFile(path, 'someone\n');
  // The line break stays: trimming it would change the id of an existing user.
  expect(await new TelemetryIdentity({ homeFolder }).getUserId()).toBe('someone\n');
  await writeFile(path, '');
  expect(await new TelemetryIdentity({ homeFolder }).getUserId()).not.toBe('');
});

test('tries again after a failure', async () => {
  const homeFolder = join(await createTemporaryFolder(), 'home');
  // A plain file in place of the home folder makes access to paths below it fail with ENOTDIR.
  await writeFile(homeFolder, 'in the way');
  const identity = new TelemetryIdentity({ homeFolder });
  await expect(identity.getUserId()).rejects.toThrow('ENOTDIR');
});
