/*
 * Runs a real sample extension in a test host and checks the API it gets, from the extension's
 * side and from the registries behind it. startSample writes the extension to disk, starts the
 * host and returns the API namespaces next to the host's own parts, so a test can register through
 * one and look through the other. Several tests then stop or remove the extension by its id,
 * acme.sample, and check what goes with it and what stays.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type * as api from '@velkor-desktop/api';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import { beforeEach, expect, test, vi } from 'vitest';
import { ConfigurationRegistry } from '../../configuration/ConfigurationRegistry.ts';
import { requireDefined } from '../../errors/requireDefined.ts';
import { ImageCheckerRegistry } from '../../imageCheckers/ImageCheckerRegistry.ts';
import { ImageFilesRegistry } from '../../imageFiles/ImageFilesRegistry.ts';
import { ImageRegistry } from '../../imageRegistry/ImageRegistry.ts';
import { KubernetesGeneratorRegistry } from '../../kubernetes/generators/KubernetesGeneratorRegistry.ts';
import { ExternalLinks } from '../../links/ExternalLinks.ts';
import { NotificationRegistry } from '../../notifications/NotificationRegistry.ts';
import { AutostartEngine } from '../../providers/AutostartEngine.ts';
import { ProviderRegistry } from '../../providers/ProviderRegistry.ts';
import { StatusBarRegistry } from '../../statusbar/StatusBarRegistry.ts';
import { createTestExtensionHost } from '../../testing/createTestExtensionHost.ts';
import { ActivatedExtensions } from '../ActivatedExtensions.ts';

// Vitest runs the returned function after each test, so the silenced console and spies made inside
// a test don't leak into the next one.
beforeEach(() => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  return () => vi.restoreAllMocks();
});

/**
 * The shape of what activate returns in the script below; the two must be changed together, since
 * the script is a plain string that no compiler checks.
 */
interface Modules {
  api: typeof api;
  http: object;
  again: object;
  other: object;
}

/** Starts an extension that hands out the modules that it gets. */
async function startSample() {
  // The files have to be on disk before host.start() loads the extension. The script requires
  // `../other.cjs`, which resolves to the file written into the extension's folder, so the script
  // itself lies one folder deeper. That gives two modules of one extension in different folders.
  const host = await createTestExtensionHost();
  const folder = join(host.plugins, 'sample');
  await writeExtension(
    folder,
    { icon: 'icon.svg' },
    `exports.activate = () => ({ api: require('@velkor-desktop/api'), http: require('http'), again: require('node:http'), other: require('../other.cjs') });`,
  );
  await writeFile(join(folder, 'icon.svg'), '<svg/>');
  await writeFile(join(folder, 'other.cjs'), "module.exports = require('http');");
  const loader = await host.start();
  const sample = host.container.get(ActivatedExtensions).getExposedExtension<Modules>('acme.sample');
  const modules = requireDefined(sample, 'The extension has not started').exports;
  // Later spreads win: a namespace of the API replaces a part of the host that has the same name.
  return { ...host, loader, modules, ...modules.api };
}

/**
 * What './icon.svg' must turn into: the content written by startSample as a data URL.
 */
const icon = `data:image/svg+xml;base64,${Buffer.from('<svg/>').toString('base64')}`;

test('takes back with the extension what it has registered', async () => {
  const { cli, container, loader, net, provider, registry, tray, window } = await startSample();
  const options = { id: 'p', name: 'P', status: 'ready', images: { icon: './icon.svg' } } as const;
  // Both calls get the same record with a relative icon path. Both providers must end up with the
  // data URL, and the shared id 'p' doesn't make the second replace the first.
  provider.createProvider(options);
  // The extension may use its record again.
  provider.createProvider(options);
  registry.registerRegistryProvider({ name: 'acme', create: login => ({ source: 'acme', ...login }) });
  expect(await net.getFreePort()).toBeGreaterThanOrEqual(9000);
  // Spies on the very object the extension receives, so the later count shows that stopping
  // disposes it exactly once.
  const removeTrayItem = vi.spyOn(tray.registerProviderMenuItem('p', { id: 'a' }), 'dispose');
  window.showNotification({ body: 'Hello' });
  const tool = { name: 'tool', displayName: 'Tool', markdownDescription: '' };
  cli.createCliTool({ ...tool, images: { icon: './icon.svg' } });
  window.createStatusBarItem('RIGHT', 3).show();

  const providers = container.get(ProviderRegistry);
  const imageRegistry = container.get(ImageRegistry);
  const notifications = container.get(NotificationRegistry);
  const statusBar = container.get(StatusBarRegistry);
  // Picks entries by the priority 3 given above, so entries with other priorities don't disturb
  // the comparison.
  const ownEntries = () => statusBar.getStatusBarEntries().filter(({ priority }) => priority === 3);
  expect(providers.getProviderInfos()).toMatchObject([{ images: { icon } }, { images: { icon } }]);
  expect(imageRegistry.getProviderNames()).toEqual(['acme']);
  expect(notifications.getNotifications()).toMatchObject([
    { extensionId: 'acme.sample', title: 'sample', type: 'info', body: 'Hello' },
  ]);
  expect(ownEntries()).toMatchObject([{ alignLeft: false }]);
  expect(cli.all).toMatchObject([{ id: 'acme.sample.tool', images: { icon } }]);

  // The checks above prove that the entries existed; without them the empty results below would
  // also pass if nothing had been registered.
  await loader.stopExtension('acme.sample');
  expect(providers.getProviderInfos()).toEqual([]);
  expect(imageRegistry.getProviderNames()).toEqual([]);
  expect(notifications.getNotifications()).toEqual([]);
  expect(ownEntries()).toEqual([]);
  expect(removeTrayItem).toHaveBeenCalledOnce();
  expect(cli.all).toEqual([]);
});

test('knows routes of the extension by their short names', async () => {
  const { apiSender, commands, navigation, window, ProgressLocation } = await startSample();
  // The command returns its single argument. navigate('page', 1, 2) yields [1, 2], so the route's
  // arguments reach the command as one array.
  commands.registerCommand('open', (args: unknown) => args);
  navigation.register('page', 'open', { label: 'Page' });
  expect(await navigation.navigate('page', 1, 2)).toEqual([1, 2]);

  const location = ProgressLocation.TASK_WIDGET;
  await window.withProgress({ location, title: 'Work', details: { routeId: 'page' } }, async () => {});
  expect(apiSender.dataOf('task-created')).toMatchObject([{ name: 'Work', action: 'View' }]);
});

test('a removed extension takes the setting along that its provider has', async () => {
  const { container, loader, provider } = await startSample();
  container.get(AutostartEngine).init();
  provider
    .createProvider({ id: 'p', name: 'P', status: 'ready' })
    .registerAutostart({ start: async () => {} });
  // Fetched once and checked both after stopping and after removing, so the test relies on this
  // record reflecting later changes. Stopping keeps the setting; only removing drops it.
  const settings = container.get(ConfigurationRegistry).getConfigurationProperties();
  const key = 'preferences.acme.sample.engine.autostart';
  await loader.stopExtension('acme.sample');
  // The key is wrapped in an array because toHaveProperty would read the dots of a plain string as
  // a path through nested objects.
  expect(settings).toHaveProperty([key]);
  await loader.removeExtension('acme.sample');
  expect(settings).not.toHaveProperty([key]);
});

test('work that never ends is given up with its extension', async () => {
  const { apiSender, loader, window, ProgressLocation } = await startSample();
  const location = ProgressLocation.TASK_WIDGET;
  // This promise never settles, so the rejection can come only from stopping the extension.
  const work = window.withProgress({ location, title: 'Work' }, () => new Promise(() => {}));
  // Attached before the stop, so that the rejection already has a handler when it happens and
  // isn't reported as unhandled.
  const outcome = expect(work).rejects.toThrow('The extension Acme sample has stopped');
  await loader.stopExtension('acme.sample');
  await outcome;
  await vi.waitFor(() =>
    expect(apiSender.dataOf('task-updated').at(-1)).toMatchObject({ name: 'Work', status: 'failure' }),
  );
});

// The last two rows end in false by different ways: a rejected guard is caught, while a missing
// one gives undefined, which falls back to false.
test.each([
  ['opened', async () => true, true],
  ['refused', async () => false, false],
  ['broken', () => Promise.reject(new Error('no browser')), false],
  ['without a guard', undefined, false],
])('tells of a link that is %s', async (_case, guard, opened) => {
  const { container, env, Uri } = await startSample();
  container.get(ExternalLinks).guard = guard;
  expect(await env.openExternal(Uri.parse('https://example.com/a?b'))).toBe(opened);
});

test('gives each folder an HTTP module of its own', async () => {
  const { modules } = await startSample();
  // toBe compares identity: both spellings of the name share one module within a folder, while a
  // script in another folder gets a different object.
  expect(modules.http).toBe(modules.again);
  expect(modules.http).not.toBe(modules.other);
  expect(modules.http).not.toBe(await import('node:http'));
});

test('a token cancels a pull', async () => {
  const { folder, provider, containerEngine, CancellationTokenSource } = await startSample();
  const source = new CancellationTokenSource();
  const socketPath = join(folder, 'engine.sock');
  // The handler never answers, so the pull would hang without the token. Cancelling on arrival of
  // the request makes sure that the pull is under way by then.
  await startSocketServer(socketPath, ({ url }) => {
    if (url?.startsWith('/images/create')) source.cancel();
  });
  const connection = { name: 'silent', type: 'docker', endpoint: { socketPath } } as const;
  provider
    .createProvider({ id: 'p', name: 'P', status: 'ready' })
    .registerContainerProviderConnection({ ...connection, status: () => 'started' });
  const pull = containerEngine.pullImage(connection, 'app', () => {}, undefined, source.token);
  await expect(pull).rejects.toMatchObject({ name: 'AbortError' });
});

test('image checkers, files and generators of an extension are known by it', async () => {
  const { container, loader, containerEngine, imageChecker, kubernetes, provider } = await startSample();
  imageChecker.registerImageCheckerProvider({ check: async () => undefined }, { label: 'Checker' });
  provider.createImageFilesProvider({ getFilesystemLayers: async () => undefined });
  const generate = async () => ({ yaml: '' });
  const generator = kubernetes.registerKubernetesGenerator({ name: 'Mine', types: 'Pod', generate });
  const checkers = container.get(ImageCheckerRegistry);
  const files = container.get(ImageFilesRegistry);
  const generators = container.get(KubernetesGeneratorRegistry);
  // The checker keeps the label it was given; the files provider below gave none and gets the
  // extension's display name.
  expect(checkers.getImageCheckerProviders()).toEqual([{ id: 'acme.sample-0', label: 'Checker' }]);
  expect(files.getImageFilesProviders()).toEqual([{ id: 'acme.sample-0', label: 'Acme sample' }]);

  // Object(1) is a wrapper whose typeof is 'object', and its type is any, so it gets past the
  // compiler to the check at run time.
  const pull = Object(1);
  await expect(containerEngine.buildImage('', () => {}, { pull })).rejects.toThrow(
    'option pull should be of type string or boolean got object',
  );

  await loader.stopExtension('acme.sample');
  expect([...checkers.getImageCheckerProviders(), ...files.getImageFilesProviders()]).toEqual([]);
  // Unlike the checker and the files provider, the generator outlives the stop and goes only when
  // its own disposable is called.
  expect(generators.getKubeGeneratorsInfos()).toMatchObject([{ name: 'Mine' }]);
  generator.dispose();
  expect(generators.getKubeGeneratorsInfos()).toEqual([]);
});
