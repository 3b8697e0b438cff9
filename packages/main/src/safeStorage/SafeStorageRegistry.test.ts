import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Secrets } from '@velkor-desktop/shell/Secrets';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { ApplicationDirectories } from '../directories/ApplicationDirectories.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { SafeStorageRegistry } from './SafeStorageRegistry.ts';

/** Stands for the system's secret store: its texts can't be read, and short ones take it longer. */
const secrets: Secrets = {
  encryptStringAsync: async text => {
    // `x` takes 19 ms and `later` takes 15 ms, so changes that ran side by side would finish in
    // the wrong order.
    await new Promise(resolve => setTimeout(resolve, 20 - text.length));
    // Reversal makes the stored form differ from the text but easy to predict: `abc` is kept as
    // the Base64 of `cba`.
    return Buffer.from(text).reverse();
  },
  decryptStringAsync: async encrypted => ({ result: Buffer.from(encrypted).reverse().toString() }),
};

async function openRegistry({ folder, store = secrets }: { folder?: string; store?: Secrets } = {}) {
  // The folder `new` doesn't exist yet, so the default is a first start. Passing the `data` of an
  // earlier registry opens the same file again.
  const data = folder ?? join(await createTemporaryFolder(), 'new');
  const directories = new ApplicationDirectories({ configuration: data, data, managedDefaults: data });
  // The fixed time makes the name of the backup predictable: it ends in 1234.
  const host = createTestHost({ now: () => new Date(1234) });
  const registry = new SafeStorageRegistry(directories, { secrets: store }, host);
  const path = registry.getSafeStorageDataPath();
  return { registry, data, path, readFile: async () => JSON.parse(await readFile(path, 'utf-8')) };
}

test('keeps secrets encrypted, and each extension to its own', async () => {
  const first = await openRegistry();
  // Storages can be handed out only after `init`, which creates what they share.
  expect(() => first.registry.getExtensionStorage('acme.tools')).toThrow('Safe storage not initialized');
  expect(await first.registry.init()).toEqual([]);
  expect(await first.readFile()).toEqual({});

  const tools = first.registry.getExtensionStorage('acme.tools');
  const changes: string[] = [];
  tools.onDidChange(({ key }) => changes.push(key));
  await tools.store('token', 'abc');
  // The same key under another extension must neither change the value read below nor show up in
  // `changes`.
  await first.registry.getExtensionStorage('acme.other').store('token', 'xyz');
  expect(await tools.get('token')).toBe('abc');
  expect(await tools.get('password')).toBeUndefined();
  await tools.delete('password');
  // Deleting a key that was never stored still counts as a change.
  expect(changes).toEqual(['token', 'password']);

  await first.registry.asyncDispose();
  expect(await first.readFile()).toEqual({
    'acme.tools.token': Buffer.from('cba').toString('base64'),
    'acme.other.token': Buffer.from('zyx').toString('base64'),
  });
  const second = await openRegistry({ folder: first.data });
  await second.registry.init();
  expect(await second.registry.getExtensionStorage('acme.tools').get('token')).toBe('abc');
});

test('loses nothing that was asked for just before the end, and keeps the order', async () => {
  const { registry, readFile } = await openRegistry();
  await registry.init();
  const storage = registry.getExtensionStorage('acme.tools');
  // Nothing is awaited here, so all four changes are still pending when the disposal begins.
  const stored = [
    storage.store('a', 'x'),
    storage.store('a', 'later'),
    storage.store('b', 'x'),
    storage.delete('b'),
  ];
  await registry.asyncDispose();
  // The second value of `a` wins, and `b` is gone because its deletion ran after its storing.
  expect(await readFile()).toEqual({ 'acme.tools.a': Buffer.from('retal').toString('base64') });
  await Promise.all(stored);
});

test('sets a damaged file aside once, and starts empty', async () => {
  const { registry, data, path } = await openRegistry({ folder: await createTemporaryFolder() });
  await registry.init();
  // This is valid JSON but not an object of settings, so it counts as damaged.
  await writeFile(path, 'null');
  const reported = vi.spyOn(console, 'error').mockReturnValue();

  const damaged = await openRegistry({ folder: data });
  expect(await damaged.registry.init()).toEqual([
    {
      extensionId: 'core',
      title: 'Corrupted secure storage',
      body: `Secure storage located at \`${path}\` was invalid. Created a copy at \`${path}.backup-1234\` and started with empty storage.`,
      type: 'warn',
      highlight: true,
      silent: true,
    },
  ]);
  // The empty replacement was scheduled by `init`; disposal waits until it is written beside the
  // backup.
  await damaged.registry.asyncDispose();
  expect(await readdir(join(path, '..'))).toEqual(['data.json', 'data.json.backup-1234']);
  // The third start reads the replacement and has nothing to report.
  const next = await openRegistry({ folder: data });
  expect(await next.registry.init()).toEqual([]);
  reported.mockRestore();
});

test('says what is missing when the system has no secret store, and stores nothing', async () => {
  const encryptStringAsync = vi.fn(secrets.encryptStringAsync);
  // Only the first encryption fails; later calls use the working one again.
  encryptStringAsync.mockRejectedValueOnce(new Error('Encryption is not available'));
  const { registry, readFile } = await openRegistry({ store: { ...secrets, encryptStringAsync } });
  await registry.init();
  const storage = registry.getExtensionStorage('acme.tools');
  await expect(storage.store('token', 'abc')).rejects.toThrow(/install .* such as GNOME Keyring or KWallet/);
  expect(await storage.get('token')).toBeUndefined();
  // A failed change doesn't block the queue, so the same call now succeeds.
  await storage.store('token', 'abc');
  await registry.asyncDispose();
  expect(Object.keys(await readFile())).toEqual(['acme.tools.token']);
});
