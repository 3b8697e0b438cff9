/*
 * Checks `DockerContextHandler` on real files in a temporary configuration folder. `setUp` gives
 * the handler together with `docker`, which runs CLI commands on the same folder, so that what one
 * side writes the other has to understand. The tests cover listing, switching, creating and
 * removing contexts, and which damage to the files is passed over or reported. Listing puts up
 * with broken files and logs them, whereas switching rejects and leaves the configuration as it
 * was.
 */
import { chmod, mkdir, readdir, readFile, rename, stat, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { afterEach, expect, test, vi } from 'vitest';
import { DockerConfig } from './DockerConfig.ts';
import { DockerContextHandler } from './DockerContextHandler.ts';
import { createDockerCli } from './testing/createDockerCli.ts';

/**
 * The store's folder for the context `foo`. It follows from the context's name, so a context in
 * another folder counts as misplaced.
 */
const FOO_FOLDER = '2c26b46b68ffc68ff99b453c1d30413413422d706483bfa0f98a5e886266e7ae';
const DEFAULT_FOLDER = '37a8eec1ce19687d132fe29051dca629d164e2c4958ba141d5f4133a33f0688f';

const DEFAULT_CONTEXT = {
  name: 'default',
  metadata: { description: 'Default context' },
  endpoints: { docker: { host: 'unix:///var/run/docker.sock' } },
};

// Otherwise a silenced `console.error` would carry over to the next test.
afterEach(() => vi.restoreAllMocks());

/** On a configuration folder that doesn't exist yet. */
async function setUp(platform?: 'linux' | 'win32') {
  const folder = join(await createTemporaryFolder(), '.docker');
  startFakeApi({ platform, configuration: { 'docker.config': folder } });
  return {
    configFile: join(folder, 'config.json'),
    store: join(folder, 'contexts', 'meta'),
    handler: new DockerContextHandler(new DockerConfig()),
    docker: createDockerCli(folder),
  };
}

test('lists the contexts of the Docker CLI', async () => {
  const { handler, docker } = await setUp();
  // With nothing on disk, the default context is still listed, and is the current one.
  expect(await handler.listContexts()).toEqual([{ ...DEFAULT_CONTEXT, isCurrentContext: true }]);

  await docker('context', 'create', 'foo', '--description', 'Mine', '--docker', 'host=unix:///foo.sock');
  await docker('context', 'create', 'bar', '--docker', 'host=ssh://user@bar');
  await docker('context', 'use', 'bar');

  const [first, ...stored] = await handler.listContexts();
  expect(first).toEqual({ ...DEFAULT_CONTEXT, isCurrentContext: false });
  // Sorted backwards by name, `foo` before `bar`, so the check doesn't depend on the order in
  // which the store is read.
  expect(stored.sort((a, b) => b.name.localeCompare(a.name))).toEqual([
    {
      name: 'foo',
      metadata: { description: 'Mine' },
      endpoints: { docker: { host: 'unix:///foo.sock' } },
      isCurrentContext: false,
    },
    {
      name: 'bar',
      metadata: { description: '' },
      endpoints: { docker: { host: 'ssh://user@bar' } },
      isCurrentContext: true,
    },
  ]);
});

test('looks for the default engine on a named pipe on Windows', async () => {
  const { handler } = await setUp('win32');
  const [context] = await handler.listContexts();
  expect(context?.endpoints.docker.host).toBe('npipe:////./pipe/docker_engine');
});

test('lists the other contexts when some cannot be read', async () => {
  const { handler, docker, store, configFile } = await setUp();
  await docker('context', 'create', 'good', '--docker', 'host=unix:///good.sock');
  await docker('context', 'create', 'foo', '--docker', 'host=unix:///foo.sock');
  // The file inside stays valid, but the folder's name no longer fits `foo`, so the context is
  // left out.
  await rename(join(store, FOO_FOLDER), join(store, 'moved'));
  // With `unreadable` and `empty` below, these make six bad folders. Four lead to the parsing
  // message and two are passed over in silence, as the exact list of messages shows.
  const metas = {
    notJson: '{',
    nameless: '{"Endpoints":{}}',
    list: '[]',
    [DEFAULT_FOLDER]: '{"Name":"default"}',
  };
  for (const [folder, meta] of Object.entries(metas)) {
    await mkdir(join(store, folder));
    await writeFile(join(store, folder, 'meta.json'), meta);
  }
  // A folder in the place of `meta.json`, so that reading fails although the path exists.
  await mkdir(join(store, 'unreadable', 'meta.json'), { recursive: true });
  await mkdir(join(store, 'empty'));
  // Without a readable configuration, `default` counts as the current context.
  await writeFile(configFile, 'not a JSON');
  const logged = vi.spyOn(console, 'error').mockReturnValue();

  const contexts = await handler.listContexts();

  expect(contexts.map(({ name, isCurrentContext }) => [name, isCurrentContext])).toEqual([
    ['default', true],
    ['good', false],
  ]);
  const messages = logged.mock.calls.map(([message]) => message);
  expect(messages.sort()).toEqual([
    `Context name foo does not match the directory name moved. Found ${FOO_FOLDER}`,
    'Error parsing docker config file',
    ...Array.from({ length: 4 }, () => 'Error parsing docker context meta file'),
  ]);
});

test('lists the contexts when the configuration file cannot be read', async () => {
  const { handler, configFile } = await setUp();
  // A folder in the place of the configuration file: it exists, but reading it fails.
  await mkdir(configFile, { recursive: true });
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  expect(await handler.listContexts()).toEqual([{ ...DEFAULT_CONTEXT, isCurrentContext: true }]);
  expect(logged).toHaveBeenCalledWith('Error parsing docker config file', expect.any(Error));
});

test('switches the context that the Docker CLI uses', async () => {
  const { handler, docker, configFile } = await setUp();
  await docker('context', 'create', 'foo', '--docker', 'host=unix:///foo.sock');

  await handler.switchContext('foo');
  // Without a name, `inspect` shows the context in use, so the CLI itself confirms the switch.
  expect(await docker('context', 'inspect', '--format', '{{.Name}}')).toBe('foo');
  expect(await readFile(configFile, 'utf-8')).toBe('{\n\t"currentContext": "foo"\n}');
  // A new configuration file is for its owner alone. The mask drops the bits for the file's type:
  // 0o100600 becomes 0o600.
  expect((await stat(configFile)).mode & 0o777).toBe(0o600);

  await handler.switchContext('default');
  expect(await docker('context', 'inspect', '--format', '{{.Name}}')).toBe('default');
  // The default context is chosen by removing the entry, not by writing its name.
  expect(await readFile(configFile, 'utf-8')).toBe('{}');
});

test('keeps the rest of the configuration file, its permissions and its place', async () => {
  const { handler, docker, configFile } = await setUp();
  await docker('context', 'create', 'foo', '--docker', 'host=unix:///foo.sock');
  const linked = `${configFile}.linked`;
  await writeFile(
    linked,
    '{"auths":{"registry.example.com":{"auth":"c2VjcmV0"}},"currentContext":"x","psFormat":"a"}',
  );
  await chmod(linked, 0o640);
  // The configuration is reached through a link. The switch has to change the file behind it and
  // not put a new file in the link's place.
  await symlink(linked, configFile);

  await handler.switchContext('foo');

  // Other entries keep their values and order, and `currentContext` changes where it stood. Just
  // the layout is new, indented with tabs.
  expect(await readFile(linked, 'utf-8')).toBe(
    '{\n\t"auths": {\n\t\t"registry.example.com": {\n\t\t\t"auth": "c2VjcmV0"\n\t\t}\n\t},\n\t"currentContext": "foo",\n\t"psFormat": "a"\n}',
  );
  // An existing file keeps its 0o640, unlike a new one, which gets 0o600.
  expect((await stat(linked)).mode & 0o777).toBe(0o640);
  // The exact list also shows that writing leaves no temporary file behind.
  expect((await readdir(join(configFile, '..'))).sort()).toEqual([
    'config.json',
    'config.json.linked',
    'contexts',
  ]);
});

// The last case is valid JSON but a list, which can't hold the entry, so it is refused like broken
// text.
test.each([
  ['unknown', '{}', 'Context unknown not found'],
  ['default', 'not a JSON', /^Error parsing docker config file: SyntaxError/],
  ['default', '["a"]', /^Error parsing docker config file: /],
])('leaves the configuration file alone when the switch to %s in %s fails', async (name, text, message) => {
  const { handler, docker, configFile } = await setUp();
  await docker('context', 'create', 'foo', '--docker', 'host=unix:///foo.sock');
  await writeFile(configFile, text);

  await expect(handler.switchContext(name)).rejects.toThrow(message);

  expect(await readFile(configFile, 'utf-8')).toBe(text);
});

test('switches one after the other', async () => {
  const { handler, docker } = await setUp();
  await docker('context', 'create', 'foo', '--docker', 'host=unix:///foo.sock');
  // Starts all four without waiting in between. They have to run in this order, and the failing
  // one mustn't stop those after it: the last one decides, which leaves `foo`.
  const switches = ['foo', 'unknown', 'default', 'foo'].map(name => handler.switchContext(name));
  const results = await Promise.allSettled(switches);
  expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled', 'fulfilled']);
  expect(await docker('context', 'inspect', '--format', '{{.Name}}')).toBe('foo');
});

test('creates and removes contexts of the Docker CLI', async () => {
  const { handler, docker, store } = await setUp();
  const context = {
    name: 'foo',
    metadata: { description: 'Mine' },
    endpoints: { docker: { host: 'unix:///foo.sock' } },
  };

  await handler.createContext(context);
  // Compares the exact text, with the capitalised keys under which the CLI looks for the values.
  expect(await readFile(join(store, FOO_FOLDER, 'meta.json'), 'utf-8')).toBe(
    '{"Name":"foo","Metadata":{"Description":"Mine"},"Endpoints":{"docker":{"Host":"unix:///foo.sock"}}}',
  );
  expect(await docker('context', 'inspect', 'foo', '--format', '{{.Endpoints.docker.Host}}')).toBe(
    'unix:///foo.sock',
  );

  await handler.removeContext('foo');
  // Removing a context that is gone already resolves as well.
  await handler.removeContext('foo');
  expect(await docker('context', 'ls', '--format', '{{.Name}}')).toBe('default');
});

test('keeps its hands off the default context', async () => {
  const { handler, store } = await setUp();
  await expect(handler.createContext(DEFAULT_CONTEXT)).rejects.toThrow(
    'Cannot create a context with the name default',
  );
  // Resolves without an effect, whereas creating `default` rejects. The store's folder is still
  // missing afterwards, so neither call wrote anything.
  await handler.removeContext('default');
  await expect(stat(store)).rejects.toThrow('ENOENT');
});

test.each([
  ['unix:///var/run/docker.sock', '/var/run/docker.sock'],
  ['npipe:////./pipe/docker_engine', '//./pipe/docker_engine'],
  ['tcp://10.0.0.1:2375', undefined],
  ['ssh://user@host', undefined],
  ['UNIX:///a.sock', undefined],
  [undefined, undefined],
])('finds the socket of %s', async (host, socketPath) => {
  const { handler } = await setUp();
  expect(handler.parseEndpoint(host)).toBe(socketPath);
});
