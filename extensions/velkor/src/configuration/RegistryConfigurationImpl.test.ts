/*
 * Runs the registry configuration against real files in a temporary home folder, with a fake API
 * and fake machines. Each test gets its objects from `setUp`, which points HOME at the folder and
 * can write a first `registries.conf` there. Expectations on `read` compare the raw text, so they
 * also cover comments, blank lines and the order of tables, which the parsed content wouldn't
 * show.
 */
import { mkdir, readFile, symlink, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type FakeApiOptions, startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, test, vi } from 'vitest';
import type { Machine } from '../machines/Machines.ts';
import { RegistryConfigurationImpl } from './RegistryConfigurationImpl.ts';

beforeEach(() => {
  // Keeps expected warnings out of the output and lets tests check them.
  vi.spyOn(console, 'warn').mockReturnValue();
  // Vitest runs the returned function after each test. Without it a stubbed HOME or TMPDIR would
  // carry over into the next one.
  return () => {
    vi.restoreAllMocks();
    vi.unstubAllEnvs();
  };
});

interface Setup extends Pick<FakeApiOptions, 'platform'> {
  home?: string;
  defaults?: unknown;
  content?: string;
  machines?: Machine[];
}

async function setUp({ home, platform, defaults, content, machines = [] }: Setup = {}) {
  // Must come before the path is asked for below, because that is derived from the home folder.
  vi.stubEnv('HOME', home ?? (await createTemporaryFolder()));
  startFakeApi({ platform, configuration: { 'registries.defaults': defaults } });
  // Any output that isn't blank counts as a link found, so by default every running machine sees
  // the file.
  const run = vi.fn(async (_machine: Machine, _command: string) => '/link\n');
  const configuration = new RegistryConfigurationImpl({ list: async () => machines, run });
  const path = configuration.getRegistryConfFilePath();
  // Without content there is no file at all, which is a different start from an empty one.
  if (content !== undefined) {
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, content);
  }
  return { configuration, run, read: () => readFile(path, 'utf-8') };
}

const USERS_FILE = `# Mine
unqualified-search-registries = ["docker.io"]
retries = 3

[[registry]]
location = "a.example.com" # work
blocked = true
`;

test('a new registry goes to the end of the user’s file, which stays as it is', async () => {
  const { configuration, read } = await setUp({ content: USERS_FILE });
  const { registry } = await configuration.readRegistriesConfContent();
  expect(registry).toEqual([{ location: 'a.example.com', blocked: true }]);
  await configuration.changeRegistriesConfContent(file => {
    file.registry.push({ location: 'b.example.com', mirror: [{ location: 'm.example.com' }] });
  });
  // The old text must come back character for character, with its comments, and the new tables
  // follow after one blank line.
  expect(await read()).toBe(`${USERS_FILE}
[[registry]]
location = "b.example.com"

[[registry.mirror]]
location = "m.example.com"
`);
});

test('the first mirror of a registry is a table like those that follow', async () => {
  const { configuration, read } = await setUp();
  const setMirrors = (...mirrors: string[]) =>
    configuration.changeRegistriesConfContent(({ registry }) => {
      if (registry.length === 0) registry.push({ location: 'a' }, { location: 'b' });
      const [first] = registry;
      // A mirror set to undefined stands for none, so the key has to vanish from the file.
      if (first) first.mirror = mirrors.length > 0 ? mirrors.map(location => ({ location })) : undefined;
    });
  await setMirrors('m1');
  const [a, m1, b] = [
    '[[registry]]\nlocation = "a"',
    '[[registry.mirror]]\nlocation = "m1"',
    '[[registry]]\nlocation = "b"',
  ];
  expect(await read()).toBe(`${[a, m1, b].join('\n\n')}\n`);
  await setMirrors();
  await setMirrors('m1');
  await setMirrors('m1', 'm2');
  // In TOML a `[[registry.mirror]]` belongs to the last `[[registry]]` above it. So `m2` must
  // stand before `b`, or it would become a mirror of `b`. Taking the only mirror away and adding
  // it again must leave no trace in the layout.
  expect(await read()).toBe(`${[a, m1, m1?.replace('m1', 'm2'), b].join('\n\n')}\n`);
});

test('takes a registry out and leaves the mirrors and comments of the others', async () => {
  const first = `# Mine

[[registry]]
location = "a"

[[registry.mirror]] # near
location = "m.a"
`;
  const last = `
# At work
[[registry]]
location = "c"
[[registry.mirror]]
location = "m.c"
`;
  // The registry to remove stands between two others and has a mirror of its own, so a cut that is
  // too short or too long shows on either side.
  const content = `${first}
[[registry]]
location = "b"
[[registry.mirror]]
location = "m.b"
${last}`;
  const { configuration, read } = await setUp({ content });
  const remove = (...locations: string[]) =>
    configuration.changeRegistriesConfContent(file => {
      file.registry = file.registry.filter(({ location = '' }) => !locations.includes(location));
    });
  await remove('b');
  expect(await read()).toBe(first + last);
  await remove('a', 'c');
  // The comments on lines of their own outlive the registries, but `# near`, on the line of a
  // removed table, goes with it.
  expect(await read()).toBe('# Mine\n\n# At work\n');
});

test('changes at the same time don’t undo each other, and keep what they don’t concern', async () => {
  const { configuration, read } = await setUp({ content: USERS_FILE });
  // Not awaited yet, so that the second change is asked for while the first is still under way.
  const setInsecure = configuration.changeRegistriesConfContent(({ registry: [first] }) => {
    if (first) first.insecure = true;
  });
  const add = configuration.changeRegistriesConfContent(file => file.registry.push({ location: 'b' }));
  await Promise.all([setInsecure, add]);
  // Had both changes started from the same content, the later write would have lost either
  // `insecure` or `b`.
  expect(await read()).toBe(`${USERS_FILE}insecure = true

[[registry]]
location = "b"
`);
});

test('adds the default registries once, the user’s own settings first', async () => {
  // The first mirror has no registry before it and is ignored. `known` and `new` belong to `p`,
  // the registry they follow. `own` matches an existing prefix but has other values, so the user's
  // entry must win.
  const defaults = [
    { 'registry.mirror': { location: 'of none' } },
    { registry: { location: 'plain' } },
    { registry: { prefix: 'p', location: 'p.example.com' } },
    { 'registry.mirror': { location: 'known' } },
    { 'registry.mirror': { location: 'new' } },
    { registry: { prefix: 'own', location: 'other', insecure: true } },
  ];
  const content = `[[registry]]
prefix = "p"
location = "p.example.com"

[[registry.mirror]]
location = "known"

[[registry]]
prefix = "own"
location = "own.example.com"
`;
  const { configuration, read } = await setUp({ defaults, content });
  await configuration.init();
  const first = await read();
  await configuration.loadDefaultUserRegistries();
  // The second run finds `plain` by its location and both mirrors of `p` by theirs, so it has
  // nothing to add and the text stays identical.
  expect(await read()).toBe(first);
  expect((await configuration.readRegistriesConfContent()).registry).toEqual([
    { prefix: 'p', location: 'p.example.com', mirror: [{ location: 'known' }, { location: 'new' }] },
    { prefix: 'own', location: 'own.example.com' },
    { location: 'plain' },
  ]);
  // Neither side sets `blocked`, so it isn't listed as differing. `insecure` is undefined against
  // true, and the locations are `own.example.com` and `other`.
  expect(console.warn).toHaveBeenCalledWith(
    'Default user registry own already exists in registries.conf, but properties differ: insecure, location. User settings take precedence.',
  );
});

const machine = { Name: 'one', Running: true, VMType: 'libkrun' };

// The second case answers with blanks only, which must count as no link.
test.each([
  ['no machine', [], '', 'No Velkor machine running'],
  ['a machine that doesn’t see the file', [machine], ' \n', 'is not mounted in the Velkor VM one'],
])('with %s the defaults wait', async (_case, machines, links, warning) => {
  const defaults = [{ registry: { location: 'a' } }];
  // Linux would skip the question to the machines, so the platform is set to macOS.
  const { configuration, run, read } = await setUp({ platform: 'darwin', defaults, machines });
  run.mockResolvedValue(links);
  await configuration.init();
  // Exactly one warning shows that the check ended quietly, without the further one that `init`
  // logs for an error.
  expect(console.warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(warning));
  // The file was never created, so reading it fails.
  await expect(read()).rejects.toThrow('ENOENT');
});

// The star is escaped twice: `*` becomes `\*` for the pattern of `find`, then `\\*` for the shell,
// which turns it back into `\*`. Quotes, dollar signs and backticks matter to the shell alone and
// get one backslash.
test.each([
  ['/Users/me and you', '/Users/me and you'],
  ['/Users/"; reboot; $(x)`*', '/Users/\\"; reboot; \\$(x)\\`\\\\*'],
])('asks machines for links to the very path below %s', async (home, escaped) => {
  const { configuration, run } = await setUp({ platform: 'darwin', home, machines: [machine] });
  expect(await configuration.checkRegistryConfFileExistsInVm(true)).toBe(true);
  const command = `find /etc/containers/registries.conf.d/ -lname "${escaped}/.config/containers/registries.conf"`;
  expect(run).toHaveBeenCalledExactlyOnceWith(machine, command);
});

test('lets no other user change what new machines run as root', async () => {
  const { configuration } = await setUp({ home: '/Users/me and "you"' });
  const shared = await createTemporaryFolder();
  // Moves the system's temporary folder, under which the playbook is written.
  vi.stubEnv('TMPDIR', shared);
  const path = await configuration.getPlaybookScriptPath();
  expect(path).toBe(join(shared, 'velkor-desktop/velkor-machine/playbook-setup-registry-conf-file.yml'));
  // Takes the eighth line, which names the source of the link. The quotes in the folder's name
  // must be escaped there, or they would end the YAML string early.
  const [, , , , , , , src] = (await readFile(path, 'utf-8')).split('\n');
  expect(src).toBe('        src: "/Users/me and \\"you\\"/.config/containers/registries.conf"');

  const other = await createTemporaryFolder();
  vi.stubEnv('TMPDIR', other);
  // Here the application's folder is already present as a link to another place. It must be
  // refused, though the folder behind it is the one from the first half of the test.
  await symlink(shared, join(other, 'velkor-desktop'));
  await expect(configuration.getPlaybookScriptPath()).rejects.toThrow('belongs to somebody else');
});
