/*
 * Runs whole extensions, written to disk as real code, in a test host and checks what becomes of
 * them. A test puts folders or packages in place, calls `start` to get the loader, and then asks
 * the registries in `container` what the extensions left there. Mostly an extension shows that it
 * runs through a command made by `answering`, whose value tells which version of the code is
 * active. Tests that change files on a running host wait with `vi.waitFor`, since the reload comes
 * some time after the write.
 */
import { constants, existsSync } from 'node:fs';
import { access, mkdir, rename, rm, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import { type ZipAttributes, zipSync } from 'fflate';
import { beforeEach, expect, test, vi } from 'vitest';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { NotificationRegistry } from '../notifications/NotificationRegistry.ts';
import { Telemetry } from '../telemetry/Telemetry.ts';
import { createTestExtensionHost } from '../testing/createTestExtensionHost.ts';
import { ColorRegistry } from '../theme/ColorRegistry.ts';
import { ExtensionDevelopmentFolders } from './discovery/ExtensionDevelopmentFolders.ts';
import type { ExtensionLoader } from './ExtensionLoader.ts';

beforeEach(() => {
  // The spies keep the output quiet, and the test of manifest slips reads its warnings from the
  // one on `warn`. The returned function takes them off after each test.
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  return () => vi.restoreAllMocks();
});

/** Registers a command that answers the given value. */
const answering = (command: string, value: string): string => `
  const { commands } = require('@velkor-desktop/api');
  exports.activate = () => { commands.registerCommand('${command}', () => ${value}); };`;

/**
 * Maps each id to its error message or, without an error, to its state, so that one comparison
 * covers both extensions that run and those that failed.
 */
async function statesIn(loader: ExtensionLoader) {
  const extensions = await loader.listExtensions();
  return Object.fromEntries(extensions.map(({ id, state, error }) => [id, error?.message ?? state]));
}

test('gives each extension an API of its own', async () => {
  const { plugins, start, container } = await createTestExtensionHost();
  // One folder's name begins with the other's.
  for (const name of ['a', 'ab']) {
    await writeExtension(
      join(plugins, name),
      { name },
      `const { context } = require('@velkor-desktop/api');
       exports.activate = () => context.setValue('ready', true, 'onboarding');`,
    );
  }
  // Both extensions set the same key in the same scope, and only the id in front keeps the values
  // apart. If the caller were found by comparing the beginnings of paths, `ab` could be taken for
  // `a`.
  await start();
  expect(container.get(ContextRegistry).value).toMatchObject({
    'acme.a.onboarding.ready': true,
    'acme.ab.onboarding.ready': true,
  });
});

test('keeps the failure of one extension from all others', async () => {
  const { plugins, start, container } = await createTestExtensionHost();
  // The limit is in seconds: 0.2 becomes the 200ms of the message expected below.
  await container.get(ConfigurationRegistry).updateConfigurationValue('extensions.maxActivationTime', 0.2);
  // Its `activate` never resolves, so it is given up after 200 ms. The timer goes off at 300 ms,
  // when the extension has already been disposed, and then registers one more command and one more
  // subscription.
  const late = `
    const { commands, context } = require('@velkor-desktop/api');
    exports.activate = ({ subscriptions }) => new Promise(() => {
      commands.registerCommand('early', () => {});
      setTimeout(() => {
        commands.registerCommand('late', () => {});
        subscriptions.push({ dispose: () => context.setValue('late', 'disposed') });
      }, 300);
    });`;
  const themes = [{ id: 'x', name: 'X', parent: 'nowhere', colors: {} }];
  // The names settle the order in which the folders are listed, not the order of starting:
  // `f-first` comes before `g-second` but needs it, and both have to end up started.
  const extensions = {
    'a-throws': [{}, "exports.activate = () => { throw new Error('no'); };"],
    'b-broken': [{}, 'this is no JavaScript'],
    'c-never-ready': [{}, late],
    'd-theme': [{ contributes: { themes } }, answering('themed', '1')],
    'e-lacks': [{ extensionDependencies: ['acme.nowhere'] }, ''],
    'f-first': [{ extensionDependencies: ['acme.g-second'] }, answering('first', 'require')],
    'g-second': [{}, answering('second', '2')],
    'i-module': [{ main: './main.mjs' }, "import { commands } from '@velkor-desktop/api';"],
  } as const;
  for (const [name, [manifest, code]] of Object.entries(extensions)) {
    await writeExtension(join(plugins, name), { name, ...manifest }, code);
  }
  // A folder without a manifest must not turn up among the states, which are compared as a whole.
  await mkdir(join(plugins, 'h-empty'));
  const track = vi.spyOn(container.get(Telemetry), 'track');

  const loader = await start();
  expect(await statesIn(loader)).toEqual({
    'acme.a-throws': 'no',
    'acme.b-broken': expect.stringContaining('Unexpected identifier'),
    'acme.c-never-ready': 'Extension acme.c-never-ready activation timed out after 200ms',
    'acme.d-theme': expect.stringContaining('Parent theme nowhere does not exist'),
    'acme.e-lacks': 'Missing dependencies for this extension: acme.nowhere',
    'acme.f-first': 'started',
    'acme.g-second': 'started',
    'acme.i-module': expect.stringContaining('Build it as CommonJS'),
  });
  // Only extensions that could not be loaded are reported under this event. One that throws in
  // `activate`, runs out of time or lacks a dependency is not among them.
  const unloaded = track.mock.calls.filter(([event]) => event === 'loadExtension.error');
  expect(unloaded.map(([, properties]) => properties?.extensionId).toSorted()).toEqual([
    'acme.b-broken',
    'acme.d-theme',
    'acme.i-module',
  ]);
  const commands = container.get(CommandRegistry);
  // `early` was registered before the time ran out and has to be gone with its extension. `themed`
  // belongs to the extension whose theme has no parent.
  expect(['early', 'themed', 'first', 'second'].map(id => commands.hasCommand(id))).toEqual([
    false,
    false,
    true,
    true,
  ]);
  // What a failed extension registers later goes at once.
  await vi.waitFor(() => expect(container.get(ContextRegistry).value).toMatchObject({ late: 'disposed' }));
  expect(commands.hasCommand('late')).toBe(false);

  // Stopping also works on an extension that failed, and its error then gives way to the plain
  // state.
  await loader.stopExtension('acme.a-throws');
  expect(await statesIn(loader)).toMatchObject({ 'acme.a-throws': 'stopped' });
});

test('names what an extension shows nowhere because of a slip in its manifest', async () => {
  const { plugins, start } = await createTestExtensionHost();
  const entry = { command: 'scan', title: 'Scan' };
  await writeExtension(join(plugins, 'sample'), {
    icon: 'nowhere.svg',
    contributes: {
      commands: [{ ...entry, enablement: 'isMac &&' }],
      menus: { 'dashboard/image': [{ ...entry, when: 'state = RUNNING', disabled: 'isMac' }, entry] },
    },
  });
  // The warnings are compared as a whole list, so each has to come exactly once and in this order.
  // The valid clause `isMac` and the menu entry without a clause must not add any.
  await (await start()).listExtensions();
  const warnings = vi.mocked(console.warn).mock.calls.flat();
  expect(warnings).toEqual([
    `Extension acme.sample: the when-clause "isMac &&" can't be read, and so never holds`,
    `Extension acme.sample: the when-clause "state = RUNNING" can't be read, and so never holds`,
    `There is no image ${join(plugins, 'sample', 'nowhere.svg')}`,
  ]);
});

test('stops an extension for good, and starts it with its new files', async () => {
  const { plugins, start, container } = await createTestExtensionHost();
  const folder = join(plugins, 'sample');
  const manifest = { contributes: { themes: [{ id: 'mine', name: 'Mine', parent: 'dark', colors: {} }] } };
  // The command calls `require` only when it is executed, so its answer shows which copy of
  // `version.cjs` Node.js has in its cache at that time.
  await writeExtension(folder, manifest, answering('version', "require('./version.cjs')"));
  await writeFile(join(folder, 'dist', 'version.cjs'), 'module.exports = 1;');
  const loader = await start();
  const commands = container.get(CommandRegistry);
  expect(await commands.executeCommand('version')).toBe(1);
  // The user's choice is a theme of this very extension, so stopping it has to bring the
  // appearance back to `system`.
  await container.get(ConfigurationRegistry).updateConfigurationValue('preferences.appearance', 'mine');

  await loader.stopExtension('acme.sample');
  expect(await statesIn(loader)).toEqual({ 'acme.sample': 'stopped' });
  expect(commands.hasCommand('version')).toBe(false);
  expect(container.get(ColorRegistry).listThemes()).not.toContain('mine');
  const settings = container.get(ConfigurationRegistry);
  expect(settings.getConfigurationValue('extensions.disabled')).toEqual(['acme.sample']);
  expect(settings.getConfigurationValue('preferences.appearance')).toBe('system');

  // The file changes while the extension is stopped. If the module from the first run were still
  // cached, the command would go on answering 1.
  await writeFile(join(folder, 'dist', 'version.cjs'), 'module.exports = 2;');
  await loader.startExtension('acme.sample');
  expect(await commands.executeCommand('version')).toBe(2);
  expect(settings.getConfigurationValue('extensions.disabled')).toEqual([]);
});

test('an extension that is stopped while it starts has stopped in the end', async () => {
  const { plugins, start, container } = await createTestExtensionHost();
  await writeExtension(
    join(plugins, 'sample'),
    {},
    `exports.activate = () => new Promise(resolve => setTimeout(resolve, 100));
     exports.deactivate = () => require('@velkor-desktop/api').context.setValue('said', 'goodbye');`,
  );
  const loader = await start();
  await loader.stopExtension('acme.sample');
  // Isn't awaited here, because the stop has to fall into the 100 ms that `activate` takes. The
  // wait for `starting` makes sure that the start is under way.
  const starting = loader.startExtension('acme.sample');
  await vi.waitFor(async () => expect(await statesIn(loader)).toEqual({ 'acme.sample': 'starting' }));
  await loader.stopExtension('acme.sample');
  // Only now has the interrupted start run to its end, and it must not set the state back to
  // `started`.
  await starting;
  expect(await statesIn(loader)).toEqual({ 'acme.sample': 'stopped' });
  expect(container.get(ContextRegistry).value).toMatchObject({ said: 'goodbye' });
});

test('an installed extension takes the place of a bundled one until it is removed', async () => {
  const { folder, plugins, builtIn, start, container } = await createTestExtensionHost();
  await writeExtension(join(builtIn, 'sample', 'builtin', 'sample.cdix'), {}, answering('who', "'bundled'"));
  const source = await writeExtension(
    join(folder, 'source'),
    { version: '2.0.0' },
    answering('who', "'installed'"),
  );
  await mkdir(plugins, { recursive: true });
  // The installed extension is only a link in the plugins folder, which lets the test tell the
  // removal of the link from the removal of what it points to.
  await symlink(source, join(plugins, 'sample'));

  const loader = await start();
  const commands = container.get(CommandRegistry);
  expect(await commands.executeCommand('who')).toBe('installed');
  expect(await loader.listExtensions()).toMatchObject([
    { version: '2.0.0', overrides: { id: 'acme.sample', version: '1.0.0' } },
  ]);

  // That the user has stopped the one says nothing of the other.
  await loader.stopExtension('acme.sample');
  await loader.removeExtensionPerUserRequest('acme.sample');
  expect(await commands.executeCommand('who')).toBe('bundled');
  // The plugins folder had but a link to the user's own folder.
  expect(existsSync(join(plugins, 'sample'))).toBe(false);
  expect(existsSync(join(source, 'package.json'))).toBe(true);

  // A bundled extension can't be removed. The refusal has to leave it running, which the command
  // shows afterwards.
  await expect(loader.removeExtension('acme.sample')).rejects.toThrow(
    'Extension acme.sample is not removable',
  );
  expect(await commands.executeCommand('who')).toBe('bundled');
});

test('loads a package that is put into its folder, and forgets it with its package', async () => {
  const { data, start, container } = await createTestExtensionHost();
  const loader = await start();
  const files = {
    'package.json': JSON.stringify({
      name: 'packed',
      publisher: 'acme',
      displayName: 'Packed',
      description: 'In a package',
      version: '1.0.0',
      main: 'main.js',
    }),
    'main.js': `let times = 0; ${answering('times', '++times')}`,
    'bin/tool': '#!/bin/sh',
  };
  const zip = (entries: Record<string, string>) => {
    // In a ZIP archive, `os` 3 stands for Unix, and the file mode is in the upper 16 bits of the
    // attributes. `0o100755` is a regular file that may be executed; only entries under `bin/` get
    // it.
    const attributes: ZipAttributes = { os: 3, attrs: 0o100755 << 16 };
    return zipSync(
      Object.fromEntries(
        Object.entries(entries).map(([name, text]) => [
          name,
          [Buffer.from(text), name.startsWith('bin/') ? attributes : {}],
        ]),
      ),
    );
  };
  const scanned = join(data, 'plugins-scanning');
  // Unpacked to a folder next to that of `packed.cdix`, this entry would climb two levels, from
  // `unpacked/bad.cdix` to the data folder. That is where the test looks for `escaped.js` later.
  await writeFile(join(scanned, 'bad.cdix'), zip({ ...files, '../../escaped.js': '' }));
  const path = join(scanned, 'packed.cdix');
  // As a copying program writes it, piece by piece.
  await writeFile(path, zip(files).subarray(0, 100));
  await writeFile(path, zip(files));

  await vi.waitFor(async () => expect(await statesIn(loader)).toEqual({ 'acme.packed': 'started' }), {
    timeout: 10_000,
  });
  expect(await container.get(CommandRegistry).executeCommand('times')).toBe(1);
  expect(existsSync(join(data, 'escaped.js'))).toBe(false);
  const unpacked = join(data, 'unpacked', 'packed.cdix');
  // The mode from the archive has to survive unpacking, while `main.js`, which has none, must not
  // become executable.
  await access(join(unpacked, 'bin', 'tool'), constants.X_OK);
  await expect(access(join(unpacked, 'main.js'), constants.X_OK)).rejects.toThrow('EACCES');

  // Removal takes both the package and the folder it was unpacked to.
  await loader.removeExtensionPerUserRequest('acme.packed');
  expect(existsSync(path)).toBe(false);
  expect(existsSync(unpacked)).toBe(false);
});

test('loads the folders that the command line names', async () => {
  const one = await writeExtension(await createTemporaryFolder(), { name: 'one' });
  const two = await writeExtension(await createTemporaryFolder(), { name: 'two' });
  const option = '--extension-folder';
  // Covers both ways to write the option, with a blank and with an equals sign. The folder that
  // doesn't exist and the last option, which has no value, are passed over without harm to the
  // others.
  const { start } = await createTestExtensionHost([
    ...['velkor', option, '/nowhere', option, one, `${option}=${two}`, option],
  ]);
  expect(await (await start()).listExtensions()).toMatchObject([
    { name: 'one', devMode: true, state: 'started' },
    { name: 'two', devMode: true, state: 'started' },
  ]);
});

test('loads an extension under development again after each build', async () => {
  const { folder, start, container, apiSender } = await createTestExtensionHost();
  const loader = await start();
  const source = await writeExtension(
    join(folder, 'mine'),
    { main: './main' },
    answering('built', "'first'"),
  );
  const main = join(source, 'main.js');
  // The manifest names `./main` without an ending, and the code was written to a file of just that
  // name. After the renaming, Node.js has to add `.js` to find it.
  await rename(join(source, 'main'), main);
  await writeFile(join(source, 'tsconfig.json'), '{ "include": ["src"] }');
  await mkdir(join(source, 'src'));
  const folders = container.get(ExtensionDevelopmentFolders);
  await folders.addDevelopmentFolder(source);
  const commands = container.get(CommandRegistry);
  await vi.waitFor(async () => expect(await commands.executeCommand('built')).toBe('first'));
  await expect(folders.addDevelopmentFolder(source)).rejects.toThrow('already exist in the list');

  await new Promise(resolve => setTimeout(resolve, 200));
  await writeFile(main, answering('built', "'second'"));
  await vi.waitFor(async () => expect(await commands.executeCommand('built')).toBe('second'), {
    timeout: 10_000,
  });
  // As the extension itself does.
  await writeFile(join(source, 'state.json'), '{}');
  // Long enough for an unwanted reload to show. Two starts are expected, the first load and the
  // one after the build; writing `state.json` must not add a third.
  await new Promise(resolve => setTimeout(resolve, 1500));
  expect(apiSender.dataOf('extension-starting')).toHaveLength(2);
  expect(await loader.listExtensions()).toMatchObject([{ devMode: true, state: 'started' }]);

  // The new manifest changes the id as well. The state under the former id has to vanish, or the
  // comparison would find two entries.
  await writeExtension(source, { name: 'renamed', main: './main.js' }, answering('built', "'third'"));
  await vi.waitFor(async () => expect(await statesIn(loader)).toEqual({ 'acme.renamed': 'started' }), {
    timeout: 10_000,
  });
  expect(await commands.executeCommand('built')).toBe('third');

  await writeFile(main, "throw new Error('unfinished');");
  const notifications = container.get(NotificationRegistry);
  // The list has to hold this one notification and nothing else, so the notices of earlier reloads
  // must have gone. They last 2 seconds and the failure lasts 15, which leaves time to see it
  // alone.
  await vi.waitFor(
    () => expect(notifications.getNotifications()).toMatchObject([{ type: 'error', body: '`unfinished`' }]),
    { timeout: 10_000 },
  );
  await rm(source, { recursive: true });
});

test('loads an extension that needs no build after each edit of the folder that was added last', async () => {
  const { folder, start, container } = await createTestExtensionHost();
  await start();
  const commands = container.get(CommandRegistry);
  for (const name of ['mine', 'copy']) {
    const source = join(folder, name);
    // Here the main module lies in the source folder itself, so an edit of the source is already
    // the new build. Both folders hold an extension of the same id, and the one added last has to
    // answer.
    await writeExtension(source, { main: './src/main.js' }, answering('edited', `'${name}'`));
    const project = { compilerOptions: { checkJs: true }, include: ['src'] };
    await writeFile(join(source, 'tsconfig.json'), JSON.stringify(project));
    await container.get(ExtensionDevelopmentFolders).addDevelopmentFolder(source);
    await vi.waitFor(async () => expect(await commands.executeCommand('edited')).toBe(name));
    await new Promise(resolve => setTimeout(resolve, 200));
    await writeFile(join(source, 'src', 'main.js'), answering('edited', `'${name} again'`));
    await vi.waitFor(async () => expect(await commands.executeCommand('edited')).toBe(`${name} again`), {
      timeout: 10_000,
    });
  }
});

test('a build that hangs gives way to the next one, which goes on when the manifest breaks', async () => {
  const { folder, start, container } = await createTestExtensionHost();
  // Wraps the `activate` that `answering` has just exported: the command is registered as usual,
  // but the promise never resolves. The former function is passed in as an argument, so the new
  // one doesn't call itself.
  const hanging = `${answering('built', '1')} exports.activate = (activate => () => {
    activate();
    return new Promise(() => {});
  })(exports.activate);`;
  const source = await writeExtension(join(folder, 'mine'), { main: './main.js' }, hanging);
  await start();
  await container.get(ExtensionDevelopmentFolders).addDevelopmentFolder(source);
  const commands = container.get(CommandRegistry);
  await vi.waitFor(async () => expect(await commands.executeCommand('built')).toBe(1));
  await new Promise(resolve => setTimeout(resolve, 200));
  // The first build is still in its `activate`. The reload must not wait for that to end, or the
  // answer would stay at 1.
  await writeFile(join(source, 'main.js'), answering('built', '2'));
  await vi.waitFor(async () => expect(await commands.executeCommand('built')).toBe(2), { timeout: 10_000 });

  // The manifest is no valid JSON now, so the reload fails while the build that answers 2 stays in
  // place.
  await writeFile(join(source, 'package.json'), '{');
  const notifications = container.get(NotificationRegistry);
  const failure = { title: 'The new build of extension Acme sample does not run' };
  // Looks for the failure among all notifications, as the notice of the successful reload may
  // still be there.
  await vi.waitFor(
    () => expect(notifications.getNotifications()).toContainEqual(expect.objectContaining(failure)),
    { timeout: 10_000 },
  );
  expect(await commands.executeCommand('built')).toBe(2);
});
