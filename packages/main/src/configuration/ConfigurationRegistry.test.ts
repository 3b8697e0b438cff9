/*
 * Runs the configuration registry against real files in a temporary folder: the user's
 * settings.json and an administrator's default-settings.json and locked.json. A test usually
 * writes files, starts a registry, registers declarations and then reads values through the
 * registry or through a view of one section. What is stored is checked by saving, disposing and
 * reading settings.json again; what others are told is checked with listeners and recorded
 * messages. Presets and locks have to be written before the start that should pick them up.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type {
  ConfigurationScope,
  IConfigurationNode,
  IConfigurationPropertySchema,
} from '@velkor-desktop/core-api/configuration';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { product } from '../product/product.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import type { ConfigurationRegistry } from './ConfigurationRegistry.ts';

let folder: string;

// Vitest runs the returned function after the test, so a console silenced in one test is heard
// again in the next.
beforeEach(async () => {
  folder = await createTemporaryFolder();
  return () => vi.restoreAllMocks();
});

const write = (fileName: string, content: unknown): Promise<void> =>
  writeFile(join(folder, fileName), JSON.stringify(content));

/**
 * Uses the same folder each time, so a second start within a test acts as a restart of the
 * application on the files left by the first.
 */
const start = (): Promise<ConfigurationRegistry> => createTestConfigurationRegistry({ folder });

/**
 * Disposing is awaited before the file is read, so that writes still under way are finished. Some
 * tests go on updating the registry afterwards and save again, so it has to stay usable after
 * this.
 */
async function savedSettings(registry: ConfigurationRegistry): Promise<unknown> {
  registry.saveDefault();
  await registry.asyncDispose();
  return JSON.parse(await readFile(join(folder, 'settings.json'), 'utf-8'));
}

const node = (properties: Record<string, IConfigurationPropertySchema>): IConfigurationNode => ({
  id: 'preferences.test',
  title: 'Test',
  properties,
});

describe('the settings file', () => {
  test('holds what the user set, but for values that equal their default', async () => {
    // Nothing declares gone.extension, yet its value must survive: the extension may just not be
    // there now. The value of test.list equals the default declared below, so the next save leaves
    // it out.
    await write('settings.json', { 'gone.extension': [1], 'test.list': ['a'] });
    const registry = await start();
    registry.registerConfigurations([
      node({
        'test.list': { type: 'array', default: ['a'] },
        'test.size': { type: 'number', default: 1 },
        'test.untouched': { type: 'boolean', default: true },
      }),
    ]);
    await registry.updateConfigurationValue('test.size', 2);
    expect(await savedSettings(registry)).toEqual({ 'gone.extension': [1], 'test.size': 2 });
    // Back at the default of 1, the setting leaves the file, although it was saved with 2 before.
    await registry.updateConfigurationValue('test.size', 1);
    expect(await savedSettings(registry)).toEqual({ 'gone.extension': [1] });
  });

  test('can be edited while the application runs, and later saves keep that', async () => {
    await write('settings.json', { 'test.size': 1, 'test.list': ['a'], 'test.text': 'a', 'test.gone': 1 });
    const registry = await start();
    registry.registerConfigurations([
      node({ 'test.size': { type: 'number', default: 1 }, 'test.text': { type: 'string' } }),
    ]);
    const changed = vi.fn();
    registry.onDidChangeConfiguration(changed);

    // Compared with what the registry loaded, this edit changes three values, removes test.gone
    // and adds test.new, all without the registry being told.
    await write('settings.json', { 'test.size': 3, 'test.list': ['b'], 'test.text': 'b', 'test.new': 1 });
    // For its own key the registry's change wins: the file says 'b' and 'c' is saved. The other
    // keys follow the edited file, so test.gone doesn't come back.
    await registry.updateConfigurationValue('test.text', 'c');
    const settings = { 'test.size': 3, 'test.list': ['b'], 'test.text': 'c', 'test.new': 1 };
    expect(await savedSettings(registry)).toEqual(settings);
    expect(registry.getConfigurationValue('test.size')).toBe(3);
    // An edit from outside is announced like an update, with the value that was read from the
    // file.
    expect(changed).toHaveBeenCalledWith({ key: 'test.size', value: 3, scope: 'DEFAULT' });

    // An edited value that equals its default is treated like an updated one: 1 is the declared
    // default, so the next save drops the key.
    await write('settings.json', { ...settings, 'test.size': 1 });
    expect(await savedSettings(registry)).toEqual({ 'test.list': ['b'], 'test.text': 'c', 'test.new': 1 });
  });

  test('waits for who is editing it to mend a mistake, and is kept beside the new one when nobody does', async () => {
    await write('settings.json', { 'test.size': 1 });
    const registry = await start();
    const path = join(folder, 'settings.json');
    // The trailing comma makes this invalid JSON, as happens easily when a file is edited by hand.
    const mistaken = '{ "test.size": 2, }';
    await writeFile(path, mistaken);
    vi.spyOn(console, 'error').mockReturnValue();
    const saved = vi.fn();
    registry.onDidSave(saved);
    // The update sets off a save by itself. That one fails and reports it to the listener, and the
    // mistaken text must still be in place afterwards.
    await registry.updateConfigurationValue('test.text', 'a');
    await vi.waitFor(() => expect(saved).toHaveBeenCalledOnce());
    expect(saved).toHaveBeenCalledWith({
      failure: expect.objectContaining({ message: expect.stringContaining('JSON') }),
    });
    expect(await readFile(path, 'utf-8')).toBe(mistaken);

    // Now the file is written all the same, from what the registry holds: test.size is 1 as loaded
    // at the start, not the 2 that could not be parsed.
    expect(await savedSettings(registry)).toEqual({ 'test.size': 1, 'test.text': 'a' });
    // Without a backup the name would be empty and the path that of the folder, so reading it
    // fails the test.
    const [backup = ''] = (await readdir(folder)).filter(name => name.includes('backup'));
    expect(await readFile(join(folder, backup), 'utf-8')).toBe(mistaken);
  });

  test('is replaced by the first save when it was damaged at the start', async () => {
    await writeFile(join(folder, 'settings.json'), '{');
    vi.spyOn(console, 'error').mockReturnValue();
    const registry = await start();
    const saved = vi.fn();
    registry.onDidSave(saved);
    await registry.updateConfigurationValue('test.text', 'a');
    // No failure is reported here: unlike a mistake made while the application runs, damage found
    // at the start doesn't hold up the first save.
    await vi.waitFor(() => expect(saved).toHaveBeenCalledWith({}));
    expect(await readdir(folder)).toHaveLength(2);
  });

  test('may hold values of a wrong type, which wait there until they are mended', async () => {
    // Each value misses the type declared for it below, with the pairs that are easily confused
    // among them: an object for an array, an array for an object, and null for a boolean.
    const wrong = {
      'test.text': 1,
      'test.size': '1',
      'test.list': { a: 1 },
      'test.object': [],
      'test.on': null,
    };
    await write('settings.json', { ...wrong, 'test.either': 1, 'test.tried': false, 'test.shown': false });
    const warned = vi.spyOn(console, 'warn').mockReturnValue();
    const registry = await start();
    const defaults = { text: 'a', size: 2, list: ['a'], object: { a: 1 }, on: true };
    registry.registerConfigurations([
      node({
        'test.text': { type: 'string', default: defaults.text },
        'test.size': { type: 'number', default: defaults.size },
        'test.list': { type: 'array', default: defaults.list },
        'test.object': { type: 'object', default: defaults.object },
        'test.on': { type: 'boolean', default: defaults.on },
        'test.either': { type: ['string', 'integer'] },
        // Features that are tried out are off with `false`, and have an object when they are on.
        'test.tried': { type: 'object', default: {}, experimental: {} },
        'test.shown': { type: 'object', default: true },
        'test.unset': { type: 'object', default: true },
      }),
    ]);
    const view = registry.getConfiguration('test');
    // While the stored value has the wrong type, the declared default is what a view gives.
    expect(Object.fromEntries(Object.keys(defaults).map(key => [key, view.get(key)]))).toEqual(defaults);
    const names = ['either', 'tried', 'shown', 'unset'];
    // These are accepted as they are: 1 fits one of the two types of test.either, and false counts
    // for both object settings that have it in the file. For test.unset the file has nothing, so
    // its default of true holds.
    expect(names.map(name => view.get(name))).toEqual([1, false, false, true]);
    // One warning for each of the five wrong values, and none for those accepted.
    expect(warned).toHaveBeenCalledTimes(5);
    // A proper value takes the place of the wrong one at once. The other four wrong values are
    // saved unchanged, so nothing the user wrote is lost.
    await registry.updateConfigurationValue('test.size', 3);
    expect(view.get('size')).toBe(3);
    expect(await savedSettings(registry)).toEqual({
      ...wrong,
      'test.either': 1,
      'test.tried': false,
      'test.shown': false,
      'test.size': 3,
    });
  });

  test('is saved for every scope whose values are the user’s, and for no connection', async () => {
    const registry = await start();
    await registry.updateConfigurationValue('test.shared', 1, 'DockerCompatibility');
    // Both connections have the same name and differ in their socket path alone, which has to be
    // enough to keep their values 0 and 1 apart.
    const connections = ['/run/a', '/run/b'].map(socketPath => ({
      name: 'engine',
      endpoint: { socketPath },
    }));
    for (const [index, connection] of connections.entries()) {
      await registry.updateConfigurationValue('test.own', index, connection);
    }
    const own = connections.map(connection => registry.getConfigurationValue('test.own', connection));
    expect(own).toEqual([0, 1]);
    // Disposing is enough to get the updated value to the disk, without asking for a save first.
    // The values of the connections must not appear in the file.
    await registry.asyncDispose();
    expect(JSON.parse(await readFile(registry.getSettingsFile(), 'utf-8'))).toEqual({ 'test.shared': 1 });
  });

  test('refuses a value without a JSON form, which would keep all others from being saved', async () => {
    const registry = await start();
    const endless: unknown[] = [];
    // The array contains itself, so JSON.stringify throws. The update has to reject with an error
    // that names the key, before anything is stored.
    endless.push(endless);
    await expect(registry.updateConfigurationValue('test.endless', endless)).rejects.toThrow('test.endless');
    expect(await savedSettings(registry)).toEqual({});
  });
});

describe('defaults', () => {
  test('follow the newest declaration and are never saved', async () => {
    const registry = await createTestConfigurationRegistry({
      folder,
      host: createTestHost({ env: { TOKEN: 'secret' } }),
    });
    const old = [
      node({
        'test.size': { default: 1 },
        'test.chosen': { default: 1 },
        'test.token': { default: 'env:TOKEN' },
      }),
    ];
    const updated = [node({ 'test.size': { default: 5 }, 'test.chosen': { default: 5 } })];
    registry.registerConfigurations(old);
    const view = registry.getConfiguration('test');
    expect(view.get('token')).toBe('secret');
    // This equals the default of the old declaration and so isn't saved, whereas the 3 below
    // differs from it and is.
    await view.update('size', 1);
    await view.update('chosen', 3);

    // Without their declarations the settings have no default to be compared with, and still
    // neither test.size nor the token from the environment may end up in the file.
    registry.deregisterConfigurations(old);
    expect(await savedSettings(registry)).toEqual({ 'test.chosen': 3 });
    registry.registerConfigurations(updated);
    // The new default of 5 reaches test.size, since its 1 was never a choice of its own, while the
    // chosen 3 stays.
    expect([view.get('size'), view.get('chosen')]).toEqual([5, 3]);
    expect(await savedSettings(registry)).toEqual({ 'test.chosen': 3 });
  });

  test('hold again as soon as a setting is removed', async () => {
    const apiSender = new RecordingApiSender();
    const registry = await createTestConfigurationRegistry({ folder, apiSender });
    registry.registerConfigurations([node({ 'test.size': { default: 1 } })]);
    const view = registry.getConfiguration('test');
    await view.update('size', 2);
    // An update without a value removes the setting, so that the default of 1 shows again.
    await view.update('size');
    expect(view.get('size')).toBe(1);
    // Nothing is left to remove this time, so no third message is sent.
    await view.update('size');
    expect(apiSender.dataOf('configuration-changed')).toEqual([
      { key: 'test.size', value: 2 },
      { key: 'test.size' },
    ]);
  });

  test('belong to the registry: who changes a list that was read changes no setting', async () => {
    const registry = await start();
    registry.registerConfigurations([node({ 'test.list': { default: ['a'] } })]);
    const view = registry.getConfiguration('test');
    const list = view.get<string[]>('list', []);
    // Reading gives a copy, so the push changes neither the stored value nor the default. The
    // longer list becomes the setting only with the update below.
    list.push('b');
    expect(view.get('list')).toEqual(['a']);
    await view.update('list', list);
    expect(await savedSettings(registry)).toEqual({ 'test.list': ['a', 'b'] });
  });

  test('of settings for connections alone are no values of the user', async () => {
    const registry = await start();
    // The scope names connections alone, so the default scope has no such value, though the
    // declaration still lists its default.
    registry.registerConfigurations([node({ 'test.cpus': { default: 2, scope: ['ContainerConnection'] } })]);
    expect(registry.getConfiguration('test').has('cpus')).toBe(false);
    expect(registry.getConfigurationProperties()['test.cpus']?.default).toBe(2);
  });

  test('of settings that only an onboarding asks for hold there, and for their extension', async () => {
    const registry = await start();
    registry.registerConfigurations([node({ 'test.path': { default: '/tmp', scope: 'Onboarding' } })]);
    expect(registry.getConfigurationValue('test.path', 'Onboarding')).toBe('/tmp');
    // A view of the default scope finds the value too, although the declaration names just the
    // onboarding.
    expect(registry.getConfiguration('test').get('path')).toBe('/tmp');
  });
});

describe('an administrator', () => {
  test('presets a setting until the user chooses, even if that is the application’s default', async () => {
    await write('default-settings.json', { 'test.updates': false });
    const declaration = [node({ 'test.updates': { default: true } })];

    const first = await start();
    first.registerConfigurations(declaration);
    expect(first.getConfiguration('test').get('updates')).toBe(false);
    // The choice equals the declared default but differs from the preset, so it has to be saved.
    // Dropped like other defaults, it would turn back into the preset's false at the next start.
    await first.updateConfigurationValue('test.updates', true);
    await first.asyncDispose();

    const second = await start();
    second.registerConfigurations(declaration);
    expect(second.getConfiguration('test').get('updates')).toBe(true);
    // Removing the user's choice uncovers the preset, not the declared default: the order is user,
    // then preset, then declaration.
    await second.updateConfigurationValue('test.updates');
    expect(second.getConfiguration('test').get('updates')).toBe(false);
  });

  test('changing a preset changes nothing for those who have it already', async () => {
    await write('default-settings.json', { 'test.size': 1 });
    // The first run takes the preset over into the user's settings, so the 2 written afterwards
    // finds a value already there.
    await (await start()).asyncDispose();
    await write('default-settings.json', { 'test.size': 2 });
    expect((await start()).getConfiguration('test').get('size')).toBe(1);
  });

  test('locks settings, whose preset value then holds whatever the user stores', async () => {
    await write('default-settings.json', { 'test.locked': ['preset'] });
    // The second key is locked without a preset, so there is no value to enforce and the user's
    // own one holds.
    await write('locked.json', { locked: ['test.locked', 'test.unset'] });
    const registry = await start();
    registry.registerConfigurations([node({ 'test.locked': {}, 'test.unset': {}, 'test.free': {} })]);
    const view = registry.getConfiguration('test');
    const heard: unknown[] = [];
    registry.onDidChangeConfiguration(({ value }) => heard.push(value));
    for (const name of ['locked', 'unset']) await registry.updateConfigurationValue(`test.${name}`, 'own');
    // Listeners hear the value in force, not the stored one: for the locked setting that is the
    // preset, although 'own' was written.
    expect(heard).toEqual([['preset'], 'own']);

    expect([view.get('locked'), view.get('unset')]).toEqual([['preset'], 'own']);
    // A preset is enforced in the default scope alone, so this view gives the value the user
    // stored.
    expect(registry.getConfiguration('test', 'Onboarding').get('locked')).toBe('own');
    const properties = registry.getConfigurationProperties();
    expect(Object.values(properties).map(({ id, locked }) => [id, locked])).toEqual([
      ['test.locked', true],
      ['test.unset', true],
      ['test.free', false],
    ]);
    // The user's value is stored even while the lock keeps it from having an effect.
    expect(await savedSettings(registry)).toEqual({ 'test.locked': 'own', 'test.unset': 'own' });
  });

  test('keeps a locked value: it is never the user’s own, also when they write back what they have read', async () => {
    await write('default-settings.json', { 'test.locked': ['preset'], 'test.free': 'preset' });
    await write('locked.json', { locked: ['test.locked'] });
    const registry = await start();
    registry.registerConfigurations([node({ 'test.locked': {}, 'test.free': {} })]);
    // Reading gives the preset, and writing an equal value back is ignored. Otherwise the preset
    // would be stored as the user's own and outlive the lock. The free preset, by contrast, is
    // taken over into the user's file.
    await registry.updateConfigurationValue('test.locked', registry.getConfigurationValue('test.locked'));
    expect(await savedSettings(registry)).toEqual({ 'test.free': 'preset' });

    await write('default-settings.json', {});
    await write('locked.json', {});
    // With preset and lock both withdrawn, nothing of the locked value remains.
    expect((await start()).getConfigurationValue('test.locked')).toBeUndefined();
  });

  test('can manage the device, which counts more than files', async () => {
    await write('settings.json', { 'test.user': 'own', 'test.size': 1 });
    await write('default-settings.json', { 'test.preset': 'file', 'test.other': 'file' });
    await write('locked.json', { locked: ['test.a', 'test.b'] });
    const registry = await createTestConfigurationRegistry({
      folder,
      managedConfiguration: {
        // Stands in for settings that come from the device's management, in the same three kinds
        // as the files: presets, user values and locks.
        getSettings: async () => ({
          defaults: { 'test.preset': 'device' },
          user: { 'test.user': 'device' },
          locked: ['test.b', 'test.c'],
        }),
      },
    });
    // The device wins wherever both name a key: its user value replaces 'own', and its preset
    // replaces the one from the file. Keys that just the files have are kept.
    expect(await savedSettings(registry)).toEqual({
      'test.user': 'device',
      'test.size': 1,
      'test.preset': 'device',
      'test.other': 'file',
    });
    const locks = registry.getConfiguration(undefined, 'MANAGED_LOCKED');
    // The locks of both sources are joined rather than replaced, and test.b, which is in both,
    // appears once.
    expect(locks.get('locked')).toEqual(['test.a', 'test.b', 'test.c']);
  });
});

describe('declarations', () => {
  test('are recorded with their node and with what the product overrides', async () => {
    const registry = await createTestConfigurationRegistry({
      folder,
      product: { ...product, configuration: { override: { 'test.size': { default: 7, hidden: true } } } },
    });
    registry.registerConfigurations([
      {
        ...node({ 'test.size': { id: 'other', type: 'number', default: 1 } }),
        extension: { id: 'acme.test' },
      },
    ]);
    // The key replaces the id given in the declaration, the scope is filled in, and title, parent
    // and extension come from the node. The product's default of 7 wins over the declared 1, also
    // for the value read below.
    expect(registry.getConfigurationProperties()).toEqual({
      'test.size': {
        id: 'test.size',
        type: 'number',
        default: 7,
        hidden: true,
        scope: 'DEFAULT',
        title: 'Test',
        parentId: 'preferences.test',
        extension: { id: 'acme.test' },
        locked: false,
      },
    });
    expect(registry.getConfiguration('test').get('size')).toBe(7);
  });

  test('are exchanged in one step', async () => {
    const registry = await start();
    const announced = vi.fn();
    const [old, updated] = [node({ 'test.a': {}, 'test.b': {} }), node({ 'test.b': {}, 'test.c': {} })];
    registry.registerConfigurations([old]);
    registry.onDidUpdateConfiguration(announced);
    registry.updateConfigurations({ remove: [old], add: [updated] });
    // A single event covers both halves, so listeners see no state in between. It names test.b
    // twice, once as removed and once as added.
    expect(announced.mock.calls).toEqual([[{ properties: ['test.a', 'test.b', 'test.b', 'test.c'] }]]);
    expect(Object.keys(registry.getConfigurationProperties())).toEqual(['test.b', 'test.c']);
  });

  test('are again those of who declared them first, once who did so later is gone', async () => {
    const registry = await start();
    registry.registerConfigurations([node({ 'test.a': { default: 1 } })]);
    // Two nodes declare the same key, and the later one counts while it is there. The earlier must
    // be kept underneath, since disposing the later one brings back both its parent and its
    // default.
    const later = registry.registerConfigurations([{ ...node({ 'test.a': { default: 2 } }), id: 'later' }]);
    const declared = () => registry.getConfigurationProperties()['test.a'];
    expect(declared()).toMatchObject({ parentId: 'later', default: 2 });
    later.dispose();
    expect(declared()).toMatchObject({ parentId: 'preferences.test', default: 1 });
    expect(registry.getConfiguration('test').get('a')).toBe(1);
  });

  test('can be given more values to choose from, and a choice that is withdrawn is replaced', async () => {
    const apiSender = new RecordingApiSender();
    const registry = await createTestConfigurationRegistry({ folder, apiSender });
    const declaration = node({ 'test.theme': { enum: ['light', 'dark'], default: 'light' } });
    registry.registerConfigurations([declaration]);
    // The last argument is the value to fall back to if one of the added values is chosen when
    // they are withdrawn.
    const added = registry.addConfigurationEnum('test.theme', ['forest'], 'light');
    await registry.updateConfigurationValue('test.theme', 'forest');
    added.dispose();

    expect(registry.getConfiguration('test').get('theme')).toBe('light');
    // On withdrawal the replaced choice is sent before the shorter list, so nobody sees a list
    // that lacks the current value.
    expect(apiSender.dataOf('configuration-changed')).toEqual([
      { key: 'test.theme', value: ['light', 'dark', 'forest'] },
      { key: 'test.theme', value: 'forest' },
      { key: 'test.theme', value: 'light' },
      { key: 'test.theme', value: ['light', 'dark'] },
    ]);
    // The added value must not end up in the caller's own declaration object.
    expect(declaration.properties?.['test.theme']?.enum).toEqual(['light', 'dark']);
  });
});

describe('a change', () => {
  test('is told to services, to extensions and, in the default scope, to the page', async () => {
    const apiSender = new RecordingApiSender();
    const registry = await createTestConfigurationRegistry({ folder, apiSender });
    const changes = vi.fn();
    registry.onDidChangeConfiguration(changes);
    // One update for two scopes gives services one event for each scope, in the order given,
    // whereas the page hears just of the default scope.
    await registry.updateConfigurationValue('test.size', 1, ['DEFAULT', 'Onboarding']);
    await registry.updateConfigurationValue('test.size', 2);

    const inDefaultScope = [
      { key: 'test.size', value: 1, scope: 'DEFAULT' },
      { key: 'test.size', value: 2, scope: 'DEFAULT' },
    ];
    expect(apiSender.dataOf('onDidChangeConfiguration')).toEqual(inDefaultScope);
    expect(changes.mock.calls.flat()).toEqual([
      inDefaultScope[0],
      { key: 'test.size', value: 1, scope: 'Onboarding' },
      inDefaultScope[1],
    ]);
  });

  const engine = { name: 'engine', endpoint: { socketPath: '/run/a' } };

  // A section is affected when the key is the section itself or lies below it. Connections are
  // compared by content: a clone of the engine matches, but one with another name doesn't.
  test.each<{
    /**
     * Left out, the update is made without naming a scope.
     */
    updated?: ConfigurationScope | ConfigurationScope[];
    section: string;
    /**
     * Left out, the event is asked about the section alone.
     */
    asked?: ConfigurationScope;
    affected: boolean;
  }>([
    { updated: ['DEFAULT', 'Onboarding'], section: 'test', affected: true },
    { updated: ['DEFAULT', 'Onboarding'], section: 'test.size', asked: 'Onboarding', affected: true },
    { updated: ['DEFAULT', 'Onboarding'], section: 'test', asked: 'DockerCompatibility', affected: false },
    { updated: ['DEFAULT', 'Onboarding'], section: 'other', affected: false },
    { section: 'test', asked: 'DEFAULT', affected: false },
    { updated: engine, section: 'test', asked: structuredClone(engine), affected: true },
    { updated: engine, section: 'test', asked: { ...engine, name: 'other' }, affected: false },
  ])('of $updated affects $section in $asked: $affected', async ({ updated, section, asked, affected }) => {
    const registry = await start();
    const answers: boolean[] = [];
    registry.onDidChangeConfigurationAPI(event => answers.push(event.affectsConfiguration(section, asked)));
    await registry.updateConfigurationValue('test.size', 1, updated);
    // Exactly one answer is expected, so this event comes once for an update, even one that covers
    // two scopes.
    expect(answers).toEqual([affected]);
  });
});

test('views read the key of their section, and one without a section any key', async () => {
  // Keys are flat: 'telemetry' has a value of its own beside 'telemetry.enabled', which nested
  // objects could not hold.
  await write('settings.json', { telemetry: 'whole', 'telemetry.enabled': false, 'a.b.c': null });
  const registry = await start();
  expect(registry.getConfiguration('telemetry').get()).toBe('whole');
  // The fallback is for missing values alone, so the stored false holds against true, and in the
  // next check null holds as well.
  expect(registry.getConfiguration('telemetry').get('enabled', true)).toBe(false);
  expect(registry.getConfiguration().get('a.b.c', 'fallback')).toBeNull();
  // Every plain object inherits this name, and a lookup must not mistake it for a setting.
  expect(registry.getConfiguration('a').get('constructor', 'fallback')).toBe('fallback');
});
