/*
 * Tests installing, updating and replacing extensions with real images, which a Docker engine
 * builds and a local registry serves. For each test startHost() creates an extension host with its
 * own plugins folder, and a small HTTP server that plays the catalog. Tests then compare three
 * things: the state of the extensions, the last update of a task, and the entries of the plugins
 * folder. Engine and registry are shared by the whole file, so whatever a test changes in the
 * registry's behaviour has to be undone.
 */
import { mkdir, readdir, symlink, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { listen } from '@velkor-desktop/testing/listen';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { TokenRegistry } from '@velkor-desktop/testing/TokenRegistry';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import { create, WriteEntry } from 'tar';
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { ConfigurationRegistry } from '../../configuration/ConfigurationRegistry.ts';
import { MessageBox } from '../../dialogs/MessageBox.ts';
import { MediaType } from '../../imageRegistry/Manifest.ts';
import { CancellationTokenRegistry } from '../../tasks/CancellationTokenRegistry.ts';
import { TaskManager } from '../../tasks/TaskManager.ts';
import { createTestExtensionHost } from '../../testing/createTestExtensionHost.ts';
import { publishExtension } from '../../testing/publishExtension.ts';
import { publishImage } from '../../testing/publishImage.ts';
import { ExtensionsCatalog } from '../catalog/ExtensionsCatalog.ts';
import { ContributionManager } from '../dockerDesktop/ContributionManager.ts';
import { ExtensionInstaller } from './ExtensionInstaller.ts';
import { ExtensionsUpdater } from './ExtensionsUpdater.ts';

const [engine, registry] = await Promise.all([startDockerEngine(), TokenRegistry.start()]);
afterAll(() => Promise.all([engine.dispose(), registry.dispose()]));

beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  // Vitest runs the returned function after each test. It also takes back the spies that tests put
  // on the message box.
  return () => vi.restoreAllMocks();
});

const publish = (manifest: { name: string; [entry: string]: unknown }, code?: string, repository?: string) =>
  publishExtension(engine, registry, manifest, code, repository);

/** The application's extension host with a catalog of these images. */
async function startHost(
  offered: { name: string; version: string; ociUri: string }[] = [],
  prepare?: (builtIn: string) => Promise<void>,
) {
  const host = await createTestExtensionHost();
  const { container, plugins, apiSender, builtIn } = host;
  // Bundled extensions have to be written before the host starts and looks for them.
  await prepare?.(builtIn);
  const catalog = createServer((_request, response) => {
    // Computed anew for each request, so a test can change an offered entry in place and the next
    // refresh of the catalog gets the change.
    const extensions = offered.map(({ name, ...version }) => ({
      publisher: { publisherName: 'acme', displayName: 'Acme' },
      extensionName: name,
      displayName: name,
      shortDescription: '',
      versions: [{ ...version, lastUpdated: '2030-01-01' }],
    }));
    response.end(JSON.stringify({ extensions }));
  });
  const url = `http://127.0.0.1:${await listen(catalog)}`;
  container.get(ExtensionsCatalog).init();
  await container.get(ConfigurationRegistry).getConfiguration('extensions').update('registryUrl', url);

  container.get(TaskManager).init();
  const loader = await host.start();
  const installer = await container.getAsync(ExtensionInstaller);
  const updater = await container.getAsync(ExtensionsUpdater);
  updater.init();
  onTestFinished(() => updater.stop());
  // Gives one short text per extension, such as "1.0.0 started" for acme.base, so that version and
  // state are compared together.
  const states = async () =>
    Object.fromEntries(
      (await loader.listExtensions()).map(({ id, version, state }) => [id, `${version} ${state}`]),
    );
  const lines: string[] = [];
  const install = (image: string) => installer.installFromImage(image, line => lines.push(line));
  return {
    ...host,
    loader,
    installer,
    updater,
    install,
    lines,
    states,
    // Downloads are unpacked in this folder too, so its entries also reveal what an installation
    // has left behind.
    installed: () => readdir(plugins),
    lastTask: () => apiSender.dataOf('task-updated').at(-1),
  };
}

test('installs an extension with those that it needs, and starts them', async () => {
  // Only the dependency has to be in the catalog, as it is looked up there by its id; the main
  // extension is installed by its reference.
  const ociUri = await publish({ name: 'base', version: '1.0.0' });
  const image = await publish({ name: 'main', extensionDependencies: ['acme.base'] });
  const { install, installed, installer, container, states, lines, lastTask } = await startHost([
    { name: 'base', version: '1.0.0', ociUri },
  ]);
  // The space in front is trimmed, as the name of the task below shows.
  await expect(install(` ${image}`)).resolves.toBe('Extension Successfully installed.');
  expect(await states()).toEqual({ 'acme.base': '1.0.0 started', 'acme.main': '1.0.0 started' });
  expect(lines).toContainEqual(expect.stringMatching(/^Downloading sha256:.* 100%/));
  expect(lastTask()).toMatchObject({
    name: `Installing extension ${image}`,
    status: 'success',
    progress: 100,
  });

  // The message has the bare name and not the id acme.main: the refusal comes from the check of
  // the occupied folder, before anything is downloaded.
  await expect(install(image)).rejects.toThrow('Extension main is already installed');
  expect(await installed()).toHaveLength(2);
  // What was installed while another one that needs it was downloaded isn't replaced.
  const ask = vi.spyOn(container.get(MessageBox), 'showMessageBox').mockResolvedValue({});
  // The extension is installed but not bundled, so there is nothing to ask about.
  await installer.confirmOverrides([{ id: 'acme.base' }]);
  expect(ask).not.toHaveBeenCalled();
});

test.each([
  ['Analyzing', 'Analyzing'],
  ['Downloading', '%'],
])('an installation that hangs while %s can be cancelled at once', async (hanging, sign) => {
  const image = await publish({ name: 'slow' });
  const { installer, installed, container, apiSender, lastTask } = await startHost();
  // The registry is shared, and would otherwise hang in the tests that follow.
  onTestFinished(() => {
    registry.isStuck = false;
  });
  const installation = installer.installFromImage(image, line => {
    registry.isStuck ||= line.startsWith(hanging);
    // In the second case the line "Downloading and extract layers..." already makes the registry
    // hang, but has no percent sign. The cancellation thus waits for the first line that reports
    // progress, when the download is under way.
    if (!line.includes(sign)) return;
    const [task] = apiSender.dataOf('task-created');
    // A task tells the page the id of its token when it is created. Cancelling by that id goes the
    // way that a user's click would.
    const tokenId = Number(Reflect.get(Object(task), 'cancellationTokenSourceId'));
    const source = container.get(CancellationTokenRegistry).getCancellationTokenSource(tokenId);
    // The delay gives the installation time to get into the request that hangs.
    setTimeout(() => source?.cancel(), 500);
  });
  const start = performance.now();
  await expect(installation).rejects.toThrow(`Installing extension ${image} was cancelled`);
  // The registry's own answer is waited for longer.
  expect(performance.now() - start).toBeLessThan(20_000);
  expect(lastTask()).toMatchObject({ status: 'canceled' });
  expect(await installed()).toEqual([]);
});

test('an extension that doesn’t run is no success, also when another one needs it, but stays', async () => {
  const code = 'exports.activate = () => { throw new Error("No engine"); };';
  const ociUri = await publish({ name: 'base', version: '1.0.0' }, code);
  const image = await publish({ name: 'main', extensionDependencies: ['acme.base'] });
  const { install, states, lastTask } = await startHost([{ name: 'base', version: '1.0.0', ociUri }]);
  const error = "Acme base was installed, but doesn't run. No engine";
  // Only the dependency fails, yet the installation as a whole does: everything that was put in
  // place with it has to run.
  await expect(install(image)).rejects.toThrow(error);
  expect(lastTask()).toMatchObject({ status: 'failure', error });
  expect(await states()).toEqual({ 'acme.base': '1.0.0 failed', 'acme.main': '1.0.0 started' });
});

test('a newer version takes the place of the former, if it runs', async () => {
  const versions = new Map(
    await Promise.all(
      ['1.0.0', '2.0.0', '3.0.0'].map(async version => {
        // Only 3.0.0 throws when activated, which makes it the update that has to be undone.
        const code = version === '3.0.0' ? 'exports.activate = () => { throw new Error("broken") };' : '';
        return [version, await publish({ name: 'tool', version }, code)] as const;
      }),
    ),
  );
  const offered = { name: 'tool', version: '1.0.0', ociUri: versions.get('1.0.0') ?? '' };
  const { loader, updater, install, installed, states, lastTask, container } = await startHost([offered]);
  await install(offered.ociUri);
  const offer = async (version: string, preview = false): Promise<void> => {
    // Changes the very object that the catalog serves. A version that wasn't published, such as
    // 1.5.0, gets a reference that the registry doesn't know.
    Object.assign(offered, {
      version,
      preview,
      ociUri: versions.get(version) ?? `${registry.location}/tool:gone`,
    });
    await container.get(ExtensionsCatalog).refreshCatalog();
    await updater.checkForUpdates();
  };

  // Two reasons against an update, one after the other: first the version is a preview, then
  // automatic updates are off. After both, 1.0.0 has to be there still.
  await offer('2.0.0', true);
  await loader.setExtensionAutoUpdate('acme.tool', false);
  await offer('2.0.0');
  expect(await states()).toEqual({ 'acme.tool': '1.0.0 started' });
  await loader.setExtensionAutoUpdate('acme.tool', true);

  // This update fails while the image is inspected, before the installed version is touched.
  await offer('1.5.0');
  expect(await states()).toEqual({ 'acme.tool': '1.0.0 started' });
  expect(lastTask()).toMatchObject({
    name: 'Updating Acme tool to v1.5.0',
    error: 'Error while analyzing image: Not Found',
  });

  // An update doesn't enable the extension that it replaces, so one that was stopped gets the new
  // version without being started.
  await loader.stopExtension('acme.tool');
  await offer('2.0.0');
  expect(await states()).toEqual({ 'acme.tool': '2.0.0 stopped' });

  await loader.startExtension('acme.tool');
  // The new version is put in place and fails to start, whereupon 2.0.0 has to return and run
  // again.
  await offer('3.0.0');
  expect(await states()).toEqual({ 'acme.tool': '2.0.0 started' });
  expect(lastTask()).toMatchObject({ error: expect.stringMatching(/the former one is back. broken$/) });
  expect(await installed()).toHaveLength(1);
  // The user can try again, also after the extension has been started anew.
  await loader.stopExtension('acme.tool');
  await loader.startExtension('acme.tool');
  expect(await loader.listExtensions()).toMatchObject([{ update: { version: '3.0.0' } }]);
});

test('asks before an extension replaces a bundled one, which comes back with its removal', async () => {
  const image = await publish({ name: 'sample', version: '2.0.0' });
  const host = await startHost([], async builtIn => {
    await writeExtension(join(builtIn, 'sample', 'builtin', 'sample.cdix'), {});
  });
  const { install, installed, states, loader, updater, container } = host;
  // A dialog that is closed without a choice gives no response, and anything but "Replace" counts
  // as a refusal.
  const ask = vi.spyOn(container.get(MessageBox), 'showMessageBox').mockResolvedValueOnce({});
  await expect(install(image)).rejects.toThrow(`Installation of ${image} cancelled.`);
  expect(await installed()).toEqual([]);
  expect(await states()).toEqual({ 'acme.sample': '1.0.0 started' });

  // Unlike an update, an installation enables the extension first, so the new one runs although
  // the bundled one had been stopped.
  await loader.stopExtension('acme.sample');
  ask.mockResolvedValueOnce({ response: 'Replace' });
  await install(image);
  expect(await states()).toEqual({ 'acme.sample': '2.0.0 started' });
  await loader.removeExtensionPerUserRequest('acme.sample');
  expect(await states()).toEqual({ 'acme.sample': '1.0.0 started' });

  // An update replaces the bundled extension without a question: the two calls counted below are
  // the refused and the accepted installation.
  await updater.updateExtension('acme.sample', image);
  expect(await states()).toEqual({ 'acme.sample': '2.0.0 started' });
  expect(ask).toHaveBeenCalledTimes(2);
});

test('a stranger’s extension in the catalog doesn’t replace a company’s own of the same name', async () => {
  const own = await publish({ name: 'own', version: '1.0.0' }, '', 'company/own');
  // Both have the same letters.
  const ociUri = await publish({ name: 'own', version: '9.0.0' }, '', 'comp/any-own');
  const sample = await publish({ name: 'sample', version: '2.0.0' });
  const { install, updater, states } = await startHost(
    [
      { name: 'own', version: '9.0.0', ociUri },
      { name: 'sample', version: '2.0.0', ociUri: sample },
    ],
    async builtIn => {
      await writeExtension(join(builtIn, 'sample', 'builtin', 'sample.cdix'), {});
    },
  );
  await install(own);
  await updater.checkForUpdates();
  // The bundled sample has moved on to 2.0.0, which proves that the check did update something and
  // left acme.own alone on purpose.
  expect(await states()).toEqual({ 'acme.own': '1.0.0 started', 'acme.sample': '2.0.0 started' });
});

const labels = {
  'org.opencontainers.image.title': 'T',
  'org.opencontainers.image.description': 'D',
  'org.opencontainers.image.vendor': 'V',
  'io.velkor-desktop.api.version': '1',
};
const manifest = JSON.stringify({
  name: 'x',
  displayName: 'X',
  description: 'x',
  version: '1.0.0',
  publisher: 'acme',
});

// Each row has the files of the layer, the labels of the image and a part of the expected message.
// The rows fail at different steps, from the labels to the analysis, and none may leave a folder.
test.each([
  [
    { 'extension/package.json': manifest, '../../../stray': '' },
    labels,
    "stray from the image: path contains '..'",
  ],
  [{ 'extension/package.json': manifest, 'extension/link': '-> ../other' }, labels, 'leads out of'],
  [{ 'extension/package.json': manifest }, labels, 'The registry sent something else than'],
  [{ 'extension/package.json': '{}' }, labels, 'Could not load extension'],
  [{ other: '' }, labels, 'does not contain an /extension folder'],
  [{ other: '' }, {}, 'is not a Velkor Desktop Extension'],
])('refuses %o with %o and leaves nothing behind', async (files, Labels, message) => {
  const entries = Object.entries(files).map(([path, content]) =>
    content.startsWith('-> ')
      ? new WriteEntry({ path, type: 'SymbolicLink', linkpath: content.slice(3) })
      : new WriteEntry({ path }, content),
  );
  const layer = await registry.push(
    'evil',
    await new Response(create({ gzip: true, preservePaths: true }, entries)).bytes(),
  );
  const config = await registry.push('evil', Buffer.from(JSON.stringify({ config: { Labels } })));
  // Each row overwrites the tag "latest" of the same repository, which is what the reference
  // without a tag leads to.
  await registry.pushManifest('evil', 'latest', {
    mediaType: MediaType.ociManifest,
    config: { mediaType: MediaType.ociConfig, ...config },
    layers: [{ mediaType: MediaType.ociLayerGzip, ...layer }],
  });
  // The zeros are as long as the real layer, so its size still fits the manifest and only the
  // content gives it away.
  if (message.startsWith('The registry')) await registry.damage(layer, Buffer.alloc(layer.size));
  const { install, installed, lastTask } = await startHost();
  await expect(install(`${registry.location}/evil`)).rejects.toThrow(message);
  expect(lastTask()).toMatchObject({ error: expect.stringContaining(message) });
  expect(await installed()).toEqual([]);
});

test('hands an extension over that was made for Docker Desktop, whose image is one for containers, too', async () => {
  const { container, folder, install, installer } = await startHost();
  const contributionManager = container.get(ContributionManager);
  await contributionManager.init();
  const image = join(folder, 'image');
  await mkdir(join(image, 'ui'), { recursive: true });
  // An absolute link like this is ordinary in an image for containers, so it must not make the
  // installation fail.
  await symlink('/bin/busybox', join(image, 'shell'));
  const page = { title: 'Tools', root: 'ui', src: 'index.html' };
  await writeFile(join(image, 'metadata.json'), JSON.stringify({ ui: { tools: page } }));
  await writeFile(
    join(image, 'Dockerfile'),
    `FROM busybox
LABEL org.opencontainers.image.title="Acme tools" org.opencontainers.image.description="For tests" \\
  org.opencontainers.image.vendor="Acme" com.docker.desktop.extension.api.version="0.3.4"
COPY . /`,
  );
  const reference = await publishImage(engine, registry, image, 'tools');
  await install(reference);
  // The image wasn't installed from the catalog, so there is no catalog id, and the title from its
  // label identifies the extension.
  expect(contributionManager.listContributions()).toMatchObject([
    { extensionId: 'Acme tools', name: 'Tools' },
  ]);

  // Deleted during an update, it would be back afterwards.
  const deletions: Promise<unknown>[] = [];
  // Tries a deletion at each line that is logged, so at several moments of the update. Failures
  // become their messages, to be compared afterwards.
  await installer.installFromImage(reference, () => {
    deletions.push(contributionManager.deleteExtension('Acme tools').catch(messageOf));
  });
  // The set merges equal messages, and an empty one wouldn't match: at least one deletion was
  // tried, and none got through.
  expect(new Set(await Promise.all(deletions))).toEqual(
    new Set([expect.stringContaining('Acme tools is being updated')]),
  );
  // With the installation over, the same deletion is allowed again.
  await contributionManager.deleteExtension('Acme tools');
  expect(contributionManager.listContributions()).toEqual([]);
});
