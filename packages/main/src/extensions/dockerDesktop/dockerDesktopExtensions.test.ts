/*
 * Tests how extensions are installed, listed, started, updated and removed, with real files in the
 * folder of a test host but with Compose stubbed. Each test gets a new host and manager, and an
 * empty `commands`, to which the stubs add every start and stop in order. Some tests write
 * extension folders right into the storage and let the manager scan them; others go through
 * `install`, which lays out the files of a pretended image first. Most then compare the listed
 * pages, the recorded commands and what is left on disk.
 */
import { mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { beforeEach, expect, test, vi } from 'vitest';
import { parse } from 'yaml';
import { connectTestEngine } from '../../testing/connectTestEngine.ts';
import { createTestExtensionHost } from '../../testing/createTestExtensionHost.ts';
import { ComposeProjects } from './ComposeProjects.ts';
import { ContributionManager } from './ContributionManager.ts';
import { DockerDesktopImages } from './DockerDesktopImages.ts';

type Host = Awaited<ReturnType<typeof createTestExtensionHost>>;

let host: Host;
let manager: ContributionManager;
let storage: string;
/** What Compose is asked to do, which fails for the versions named so. */
let commands: string[];

beforeEach(async () => {
  for (const method of ['log', 'error', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
  host = await createTestExtensionHost();
  storage = join(host.data, 'contributions');
  commands = [];
  // Makes the stub for one command. It takes the version from the image tag in the compose file,
  // so `image: a:good` is recorded as `start good`. The record is made before the failure, so a
  // start that fails is seen as well, and stopping the broken version works.
  const run = (command: string) => async (_id: string, composeFile: string) => {
    const version = /image: .*:(\w+)/.exec(await readFile(composeFile, 'utf-8'))?.[1];
    commands.push(`${command} ${version}`);
    if (version === 'broken' && command === 'start') throw new Error('There is no such image');
  };
  // The container hands out the same instance each time, so these stubs also serve the manager,
  // and a test can get them again to change one. They are in place before the manager is set up.
  const compose = host.container.get(ComposeProjects);
  vi.spyOn(compose, 'findComposeBinary').mockResolvedValue('/usr/bin/docker-compose');
  vi.spyOn(compose, 'pull').mockResolvedValue();
  vi.spyOn(compose, 'startVM').mockImplementation(run('start'));
  vi.spyOn(compose, 'stop').mockImplementation(run('stop'));
  vi.spyOn(compose, 'waitForRunningState').mockResolvedValue();
  manager = host.container.get(ContributionManager);
  await manager.init();
  // Vitest runs the returned function after each test.
  return () => vi.restoreAllMocks();
});

const page = { title: 'Tools', root: '/ui', src: 'index.html' };

/**
 * Names may contain folders, which are made as needed. Text is written as it is, anything else as
 * JSON.
 */
async function write(folder: string, files: Record<string, unknown>): Promise<void> {
  for (const [name, content] of Object.entries(files)) {
    const path = join(folder, name);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, typeof content === 'string' ? content : JSON.stringify(content));
  }
}

/** Unpacks an image with these files, and installs it. */
async function install(
  tag: string,
  files: Record<string, unknown>,
  extensionId?: string,
  signal?: AbortSignal,
): Promise<void> {
  const folder = join(host.folder, `image-${tag}`);
  // The page's content is the tag, by which tests tell whose files are in the storage after an
  // update.
  await write(folder, { 'ui/index.html': tag, ...files });
  const images = host.container.get<DockerDesktopImages>(DockerDesktopImages);
  // The tag ends up in the compose file in place of the placeholder, and from there in `commands`.
  const reference = `acme/tools:${tag}`;
  const labels = { 'org.opencontainers.image.title': 'Tools' };
  await images.setupContribution(
    { reference, permanentName: reference, labels, folder, extensionId },
    { log() {}, signal },
  );
}

const backend = {
  vm: { composefile: 'compose.yaml', exposes: { socket: 'api.sock' } },
};
/**
 * The dollar sign is escaped to keep the placeholder as text, which the installation replaces.
 */
const composeFile = `services: { api: { image: "\${DESKTOP_PLUGIN_IMAGE}" } }`;

test('a damaged extension keeps no other from being shown', async () => {
  const ui = { one: page, two: { ...page, title: 'More', src: 'more.html' } };
  // Only `good` and `other` can be shown: `half` has no metadata, and the page of `stray` has its
  // root in the folder of another extension.
  await write(storage, {
    'good/metadata.json': { name: 'tools', extensionId: 'acme.tools', ui },
    'half/ui/index.html': '',
    'other/metadata.json': { name: 'other', ui: { one: page } },
    'stray/metadata.json': { name: 'stray', ui: { one: { ...page, root: '../good/ui' } } },
  });
  await manager.scan();
  const shared = { extensionId: 'acme.tools', hostEnvPath: join(storage, 'good', 'host') };
  expect(manager.listContributions()).toMatchObject([
    { ...shared, id: 'one', name: 'Tools', uiUri: expect.stringMatching(/\/index.html$/) },
    { ...shared, id: 'two', name: 'More', uiUri: expect.stringMatching(/\/more.html$/) },
    // The first has the name already, by which pages are found.
    { extensionId: 'other', id: 'one', name: 'Tools (other one)' },
  ]);
  // What was sent last has three entries too, so the damaged extensions are not announced either.
  expect(host.apiSender.dataOf('contribution-register').at(-1)).toHaveLength(3);
});

// Each row has a page's `src` and the path that its address must get. Whole addresses become mere
// paths, and what follows a question mark or hash is dropped. The last row keeps its question
// mark, encoded as `%3F`, because a file with that very name is written.
test.each([
  ['https://other.example/index.html', '/https://other.example/index.html'],
  ['//other.example/index.html', '//other.example/index.html'],
  ['index.html?extensionName=other&', '/index.html'],
  ['index.html#/?v0.4.0', '/index.html'],
  ['what?.html', '/what%3F.html'],
])('a page can neither be somebody else’s nor pose as one: %s', async (src, path) => {
  await write(storage, {
    'tools/metadata.json': { name: 'tools', ui: { one: { ...page, src } } },
    'tools/ui/what?.html': '',
  });
  await manager.scan();
  const { host, search, pathname } = new URL(manager.listContributions()[0]?.uiUri ?? '');
  // The host is the extension's own whatever `src` says.
  expect(host).toMatch(/^[\da-f-]+\.webview\.localhost:\d+$/);
  expect([pathname, search]).toEqual([path, '']);
});

test('the backends start as soon as there is an engine, also when one of them fails', async () => {
  for (const version of ['broken', 'good']) {
    await write(join(storage, version), {
      'metadata.json': { name: version, ui: { one: page } },
      'vm-compose/docker-compose.yaml': `image: a:${version}`,
    });
  }
  await manager.scan();
  // Not awaited yet, because the engine is connected only below, and nothing may have started
  // before that.
  const started = manager.startVMs();
  expect(commands).toEqual([]);
  const registration = connectTestEngine(host.container, join(host.folder, 'engine.sock'));
  await started;
  registration.dispose();
  // The broken one comes first, so its failure must neither keep the good one from starting nor
  // make `startVMs` reject.
  expect(commands).toEqual(['start broken', 'start good']);
});

test('only a backend that runs is given its key, also beside an engine that is silent', async () => {
  await write(join(storage, 'tools'), {
    'metadata.json': { name: 'tools', ui: { one: page } },
    'vm-compose/docker-compose.yaml': 'image: a:good',
    'vm-compose/port-number': '10000',
    'vm-compose/key': 'secret',
  });
  await manager.scan();
  const socketPath = join(host.folder, 'engine.sock');
  const relay = (project: string, State: string) => ({
    State,
    Labels: {
      'com.docker.compose.project': `velkor-desktop-ext-${project}`,
      'com.docker.compose.service': 'velkor-desktop-socket',
    },
  });
  // Neither will do: the extension's own relay has exited, and the one that runs belongs to
  // another project.
  let containers = [relay('tools', 'exited'), relay('other', 'running')];
  await startSocketServer(socketPath, ({ url = '' }, response) => {
    const { pathname, searchParams } = new URL(url, 'http://engine');
    // Other requests get no answer at all.
    if (!pathname.startsWith('/containers/')) return;
    const { label }: { label: string[] } = JSON.parse(searchParams.get('filters') ?? '');
    // A container is returned only if all its labels were asked for. Its state plays no part, so
    // the exited one is in the answer too, and the manager has to look at `State` itself.
    const isAskedFor = ({ Labels }: ReturnType<typeof relay>) =>
      Object.entries(Labels).every(([name, value]) => label.includes(`${name}=${value}`));
    response.end(JSON.stringify(containers.filter(isAskedFor)));
  });
  const registrations = [connectTestEngine(host.container, socketPath)];
  await expect(manager.getBackendAccess('tools')).rejects.toThrow('is not running');
  const silent = join(host.folder, 'silent.sock');
  // This engine takes requests and never answers them, which must not hold up the answer of the
  // other one.
  await startSocketServer(silent, () => {});
  registrations.unshift(connectTestEngine(host.container, silent));
  // The server reads this variable at each request, so the new list counts from the next one on.
  containers = [relay('tools', 'running')];
  expect(await manager.getBackendAccess('tools')).toEqual({ port: 10_000, key: 'secret' });
  for (const registration of registrations) registration.dispose();
});

test('a version whose backend does not start leaves the former one as it was', async () => {
  const files = { 'metadata.json': { ui: { one: page }, ...backend }, 'compose.yaml': composeFile };
  await install('old', files, 'acme.tools');
  const [installed] = manager.listContributions();
  expect(installed).toMatchObject({ extensionId: 'acme.tools', vmServicePort: expect.any(Number) });

  await expect(install('broken', files, 'acme.tools')).rejects.toThrow('There is no such image');
  // The old version is started again after the new one failed, and the failed one is not stopped
  // by a command of its own.
  expect(commands).toEqual(['start old', 'start broken', 'start old']);
  expect(manager.listContributions()).toEqual([installed]);
  // The folder is named after the extension's id without its dot.
  expect(await readFile(join(storage, 'acmetools', 'ui', 'index.html'), 'utf-8')).toBe('old');

  await install('new', files, 'acme.tools');
  expect(await readFile(join(storage, 'acmetools', 'ui', 'index.html'), 'utf-8')).toBe('new');
  await manager.deleteExtension('acme.tools');
  // The stub reads the version from the compose file, so the backend has to be stopped while its
  // folder is still there.
  expect(commands.at(-1)).toBe('stop new');
  expect(await readdir(storage)).toEqual(['ports-file']);
});

// Pulling comes before the new backend is started, so a cancellation then leaves the old one
// alone. Waiting comes after it, so the old one has to be started again.
test.each([
  ['pull', ['start old']],
  ['waitForRunningState', ['start old', 'start new', 'start old']],
] as const)('an update that is cancelled during %s leaves the former version', async (step, expected) => {
  const files = { 'metadata.json': { ui: { one: page }, ...backend }, 'compose.yaml': composeFile };
  await install('old', files, 'acme.tools');
  const installed = manager.listContributions();
  const cancellation = new AbortController();
  // Set only after the old version is installed, so that it holds for the update. The step itself
  // succeeds: the installation has to notice the aborted signal afterwards.
  vi.mocked(host.container.get(ComposeProjects)[step]).mockImplementationOnce(async () => {
    cancellation.abort();
  });
  await expect(install('new', files, 'acme.tools', cancellation.signal)).rejects.toThrow('aborted');
  expect(commands).toEqual(expected);
  expect(manager.listContributions()).toEqual(installed);
  expect(await readFile(join(storage, 'acmetools', 'ui', 'index.html'), 'utf-8')).toBe('old');
});

test('a backend that is only an image runs the extension’s commands, whatever image it is', async () => {
  // There is no compose file here, so one is made with a service named `backend`. Its image is not
  // the placeholder, so the mark can't come from that.
  const metadata = { ui: { one: page }, vm: { image: 'acme/backend:stable' } };
  await install('new', { 'metadata.json': metadata });
  const path = manager.listContributions()[0]?.vmCustomizedComposeFile ?? '';
  const { services } = parse(await readFile(path, 'utf-8'));
  expect(services.backend).toMatchObject({
    image: 'acme/backend:stable',
    labels: { 'io.velkor-desktop.vm-service-mark': await manager.getBackendMark('Tools') },
  });
});

test('no extension gets the name of another', async () => {
  // The two names differ only in case and punctuation, which is too little to tell extensions
  // apart.
  const metadata = { name: 'Acme.Tools', ui: { one: page } };
  await write(storage, { 'first/metadata.json': metadata });
  await manager.scan();
  await expect(install('other', { 'metadata.json': { ...metadata, name: 'acme-tools' } })).rejects.toThrow(
    'Extension Acme.Tools is already installed',
  );
  expect(await readdir(storage)).toEqual(['first']);
});

test.each([
  ['no metadata', {}, 'Invalid path'],
  ['an icon elsewhere', { icon: '../../secret' }, 'leads out of'],
  ['a page behind a link to elsewhere', { ui: { one: { ...page, root: 'link' } } }, 'leads out of'],
  ['a page that is not there', { ui: { one: { ...page, root: 'missing' } } }, 'ENOENT'],
])('an image with %s is refused, and leaves nothing behind', async (name, metadata, reason) => {
  await write(host.folder, { secret: 'secret' });
  // Made ahead of `install`, which then adds its files beside the link.
  await mkdir(join(host.folder, 'image-bad'));
  // The path `link` looks as if it stayed inside the image, and only following it shows that it
  // leads to the folder above.
  await symlink(host.folder, join(host.folder, 'image-bad', 'link'));
  const files = name === 'no metadata' ? {} : { 'metadata.json': metadata };
  await expect(install('bad', files)).rejects.toThrow(reason);
  // The refusal must not leave a partly copied extension, which a later scan would come upon.
  expect(await readdir(storage)).toEqual([]);
});
