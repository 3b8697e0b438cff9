import { mkdir, readFile, rename, rmdir, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { registry } from '@velkor-desktop/api/testing/module';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { RegistryConfigurationImpl } from '../configuration/RegistryConfigurationImpl.ts';
import { RegistrySetup } from './RegistrySetup.ts';

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  return () => {
    vi.restoreAllMocks();
    vi.unstubAllEnvs();
  };
});

const auth = (login: string) => ({ auth: Buffer.from(login).toString('base64') });

/** The extension's part on a fresh account, with these credentials and registries from earlier. */
async function setUp({ auths, registries }: { auths?: object | string; registries?: string } = {}) {
  const home = await createTemporaryFolder();
  vi.stubEnv('HOME', home);
  vi.stubEnv('XDG_RUNTIME_DIR', join(home, 'run'));
  const api = startFakeApi();
  const configuration = new RegistryConfigurationImpl({ list: async () => [], run: async () => '' });
  const authPath = join(home, 'run/containers/auth.json');
  const write = async (path: string, text: string): Promise<void> => {
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, text);
  };
  const writeAuths = (content: object | string): Promise<void> =>
    write(authPath, typeof content === 'string' ? content : JSON.stringify({ other: 1, auths: content }));
  if (auths) await writeAuths(auths);
  if (registries) await write(configuration.getRegistryConfFilePath(), registries);
  const start = async () => {
    const setup = new RegistrySetup(configuration);
    await setup.setup(api.context);
    return setup;
  };
  const setup = await start();
  return {
    ...{ api, start, setup },
    authPath,
    writeAuths,
    readAuths: async (): Promise<unknown> => JSON.parse(await readFile(authPath, 'utf-8')).auths,
    registries: async () => (await configuration.readRegistriesConfContent()).registry,
  };
}

const login = { source: 'velkor', username: 'me', secret: 'a:b' };

test('brings the engine’s credentials to the application, and follows them', async () => {
  const { api, writeAuths, registries } = await setUp({
    auths: { a: { ...auth('me:a:b'), velkorDesktopAlias: 'Me' }, broken: auth('me'), elsewhere: {} },
    registries: '[[registry]]\nlocation = "a"\ninsecure = true\n',
  });
  expect(api.registries).toEqual([
    { ...login, serverUrl: 'a', alias: 'Me', insecure: true },
    { ...login, serverUrl: 'broken', secret: '' },
  ]);
  expect(console.warn).toHaveBeenCalledExactlyOnceWith('Invalid auth value for broken');
  expect(await registries()).toEqual([{ location: 'a', insecure: true }]);

  await writeAuths({ b: auth('me:a:b') });
  api.watchers[0]?.change();
  await eventually(() => expect(api.registries.map(({ serverUrl }) => serverUrl)).toEqual(['b']));
});

test('a new login from a terminal takes the place of the old one', async () => {
  const { api, writeAuths, readAuths, registries } = await setUp({ auths: { a: auth('me:old') } });
  registry.registerRegistry({ ...login, source: '', serverUrl: 'b', insecure: true });
  await eventually(async () => expect(await registries()).toHaveLength(1));
  const renewed = { a: auth('me:new'), b: auth('you:new') };
  await writeAuths(renewed);
  api.watchers[0]?.change();
  await eventually(() =>
    expect(api.registries).toEqual([
      { ...login, serverUrl: 'a', secret: 'new' },
      { source: '', serverUrl: 'b', username: 'you', secret: 'new', insecure: true },
    ]),
  );
  // Comes after all that the application's events lead to.
  registry.registerRegistry({ ...login, serverUrl: 'c', insecure: true });
  await eventually(async () => expect(await registries()).toHaveLength(2));
  expect(await readAuths()).toEqual({ ...renewed, c: auth('me:a:b') });
});

test('keeps the logins of a fresh account for its user alone, several at once', async () => {
  const { api, authPath, readAuths, registries } = await setUp();
  expect(api.registryProviders[0]?.create({ serverUrl: 'a', username: '', secret: '' }).source).toBe('');
  registry.registerRegistry({ ...login, serverUrl: 'https://a', insecure: true });
  registry.registerRegistry({ ...login, serverUrl: 'b', alias: 'Me' });
  await eventually(async () => expect(await readAuths()).toHaveProperty('b'));
  expect(await readFile(authPath, 'utf-8')).toBe(`{
        "auths": {
                "https://a": {
                        "auth": "bWU6YTpi"
                },
                "b": {
                        "auth": "bWU6YTpi",
                        "velkorDesktopAlias": "Me"
                }
        }
}`);
  expect((await stat(authPath)).mode & 0o777).toBe(0o600);
  expect((await stat(dirname(authPath))).mode & 0o777).toBe(0o700);
  expect(await registries()).toEqual([{ location: 'a', insecure: true }]);

  api.fire('registry.onDidUpdateRegistry', { ...login, serverUrl: 'b', secret: 'new' });
  registry.unregisterRegistry({ ...login, serverUrl: 'https://a' });
  await eventually(async () => expect(await registries()).toEqual([]));
  expect(await readAuths()).toEqual({ b: auth('me:new') });
});

test('a logout leaves the user’s own settings for the registry', async () => {
  const { readAuths, registries } = await setUp({
    auths: { a: auth('me:a:b') },
    registries: '[[registry]]\nlocation = "a"\nblocked = false\n',
  });
  registry.unregisterRegistry({ ...login, serverUrl: 'a' });
  // Comes after all that the logout does.
  registry.registerRegistry({ ...login, serverUrl: 'b', insecure: true });
  await eventually(async () => expect(await registries()).toHaveLength(2));
  expect(await registries()).toContainEqual({ location: 'a', blocked: false });
  expect(await readAuths()).toEqual({ b: auth('me:a:b') });
});

test('of a registry without a login, the engine learns whether it is secure', async () => {
  const { api, readAuths, registries } = await setUp();
  const open = { ...login, serverUrl: 'a', username: '', secret: '', insecure: true };
  registry.registerRegistry(open);
  registry.registerRegistry({ ...login, serverUrl: 'b' });
  await eventually(async () => expect(await readAuths()).toEqual({ b: auth('me:a:b') }));
  expect(await registries()).toEqual([{ location: 'a', insecure: true }]);

  api.fire('registry.onDidUpdateRegistry', { ...login, serverUrl: 'a' });
  await eventually(async () => expect(await registries()).toEqual([{ location: 'a', insecure: false }]));
  expect(await readAuths()).toHaveProperty('a', auth('me:a:b'));

  registry.registerRegistry({ ...open, serverUrl: 'c' });
  registry.unregisterRegistry({ ...open, serverUrl: 'c' });
  registry.unregisterRegistry({ ...login, serverUrl: 'b' });
  await eventually(async () => expect(await readAuths()).toEqual({ a: auth('me:a:b') }));
  expect(await registries()).toEqual([{ location: 'a', insecure: false }]);
});

test('leaves everything as it is while the credentials can’t be read, and catches up afterwards', async () => {
  const { api, authPath, writeAuths, readAuths } = await setUp({ auths: { a: auth('me:a:b') } });
  const damaged = '{ "auths": { "a": ';
  await writeAuths(damaged);
  api.watchers[0]?.change();
  registry.registerRegistry({ ...login, serverUrl: 'b' });
  await eventually(() =>
    expect(console.error).toHaveBeenCalledWith(
      'Error updating the credentials for b',
      expect.objectContaining({ message: expect.stringContaining('is damaged') }),
    ),
  );
  expect(await readFile(authPath, 'utf-8')).toBe(damaged);
  expect(api.registries.map(({ serverUrl }) => serverUrl)).toEqual(['a', 'b']);

  await writeAuths({ a: auth('me:a:b') });
  api.watchers[0]?.change();
  await eventually(async () => expect(await readAuths()).toEqual({ a: auth('me:a:b'), b: auth('me:a:b') }));
});

test.each<[when: string, wait: (setup: RegistrySetup) => unknown]>([
  ['a while later', () => vi.advanceTimersByTimeAsync(20_000)],
  ['at the end', setup => setup.stop()],
])('says that a full disk keeps a removed login, and tries again %s', async (_when, wait) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const auths = { a: auth('me:a:b'), b: auth('me:a:b') };
  const { api, setup, authPath, readAuths } = await setUp({ auths });
  // Nothing can be written in the place of a folder.
  await rename(authPath, `${authPath}.aside`);
  await mkdir(authPath);
  registry.unregisterRegistry({ ...login, serverUrl: 'a' });
  registry.registerRegistry({ ...login, serverUrl: 'a', username: 'you' });
  registry.unregisterRegistry({ ...login, serverUrl: 'b' });
  await eventually(() => expect(api.notifications).toHaveLength(1));

  await rmdir(authPath);
  await rename(`${authPath}.aside`, authPath);
  await wait(setup);
  await eventually(async () => expect(await readAuths()).toEqual({ a: auth('you:a:b') }));
  await eventually(() => expect(api.notifications).toEqual([]));
});

test('hears of nothing while the extension is stopped', async () => {
  const { api, readAuths, registries, start } = await setUp();
  api.stop();
  expect(api.registryProviders).toEqual([]);
  registry.registerRegistry({ ...login, serverUrl: 'a' });
  await start();
  registry.registerRegistry({ ...login, serverUrl: 'b', insecure: true });
  await eventually(async () => expect(await registries()).toEqual([{ location: 'b', insecure: true }]));
  expect(await readAuths()).toEqual({ b: auth('me:a:b') });
});
