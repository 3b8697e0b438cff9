import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test, vi } from 'vitest';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { OnboardingRegistry } from '../onboarding/OnboardingRegistry.ts';
import { product } from '../product/product.ts';
import { NavigationManager } from './NavigationManager.ts';

let apiSender: RecordingApiSender;
let commandRegistry: CommandRegistry;
let manager: NavigationManager;

beforeEach(() => {
  apiSender = new RecordingApiSender();
  commandRegistry = new CommandRegistry(apiSender, { track: () => {} }, product);
  const onboardingRegistry = new OnboardingRegistry(new ContextRegistry(apiSender), product);
  // Makes acme.kind the one extension with an onboarding; acme.gone in the failing cases has none.
  onboardingRegistry.registerOnboarding(
    { id: 'acme.kind', path: '/nonexistent', name: 'kind', removable: true, manifest: {} },
    { title: 'Set up', enablement: 'true', steps: [] },
  );
  // The image, volume and pod checks join all their arguments, so a wrong order fails as well as a
  // wrong value: only sha, engine, latest in that order is an image that exists.
  manager = new NavigationManager(
    apiSender,
    {
      containerExist: async id => id === 'web',
      imageExist: async (...image) => image.join() === 'sha,engine,latest',
      volumeExist: async (...volume) => volume.join() === 'data,engine',
      podExist: async (...pod) => pod.join() === 'velkor,pod,engine',
    },
    { listContributions: () => [{ name: 'disk-usage' }] },
    { getMatchingProviderInternalId: id => `internal-${id}` },
    { listWebviews: () => [{ id: '1' }] },
    commandRegistry,
    onboardingRegistry,
  );
  // Needed for the last test, which runs the manager's commands through the registry.
  manager.init();
  // Forgets whatever the setup sent, so each test can compare the whole list of messages.
  apiSender.sent.length = 0;
});

/**
 * The fields that all kinds of connection share. The rows below spread them and add what is
 * special to containers, Kubernetes or virtual machines.
 */
const connection = {
  name: 'my machine',
  status: 'started',
  canStart: true,
  canStop: true,
  canEdit: true,
  canDelete: true,
} as const;

/**
 * Returns unknown because a row may navigate at once or through a promise; the test awaits either.
 */
type Navigation = (to: NavigationManager) => unknown;

// Each row names the page, the parameters it should get and the call. Task ids are passed as
// numbers and arrive as strings, 7 as "7", and a build without a task sends an empty object. A
// pod's kind is used for the lookup but is not sent on. Creating or editing a connection
// translates the provider's id, kind to internal-kind, while navigateToProviderConnection passes
// the given 0 on unchanged.
test.each<[page: string, parameters: object | undefined, navigate: Navigation]>([
  ['pods', undefined, to => to.navigateToPods()],
  ['preferences-cli-tools', undefined, to => to.navigateToCliTools()],
  ['container', { id: 'web' }, to => to.navigateToContainer('web')],
  ['container-logs', { id: 'web' }, to => to.navigateToContainerLogs('web')],
  ['container-inspect', { id: 'web' }, to => to.navigateToContainerInspect('web')],
  ['container-terminal', { id: 'web' }, to => to.navigateToContainerTerminal('web')],
  [
    'image',
    { id: 'sha', engineId: 'engine', tag: 'latest' },
    to => to.navigateToImage('sha', 'engine', 'latest'),
  ],
  [
    'image-run',
    { id: 'sha', engineId: 'engine', tag: 'latest' },
    to => to.navigateToImageRun('sha', 'engine', 'latest'),
  ],
  ['image-build', { taskId: '7' }, to => to.navigateToImageBuild(7)],
  ['image-build', {}, to => to.navigateToImageBuild()],
  ['volume', { name: 'data', engineId: 'engine' }, to => to.navigateToVolume('data', 'engine')],
  ['pod', { name: 'pod', engineId: 'engine' }, to => to.navigateToPod('velkor', 'pod', 'engine')],
  ['contribution', { name: 'disk-usage' }, to => to.navigateToContribution('disk-usage')],
  ['webview', { id: '1' }, to => to.navigateToWebview('1')],
  ['preferences-onboarding', { extensionId: 'acme.kind' }, to => to.navigateToOnboarding('acme.kind')],
  ['preferences-provider-task', { internalId: '0', taskId: '7' }, to => to.navigateToProviderTask('0', 7)],
  [
    'create-provider-connection',
    { provider: 'internal-kind' },
    to => to.navigateToCreateProviderConnection('kind'),
  ],
  [
    'edit-container-connection',
    { provider: 'internal-velkor', name: 'bXkgbWFjaGluZQ==' },
    to => to.navigateToEditProviderContainerConnection({ providerId: 'velkor', connection }),
  ],
  [
    'container-connection',
    { provider: '0', name: 'my machine', socketPath: '/run/engine.sock' },
    to =>
      to.navigateToProviderConnection('0', {
        ...connection,
        connectionType: 'container',
        registrationId: '0',
        displayName: 'My machine',
        type: 'docker',
        shellAccess: false,
        endpoint: { socketPath: '/run/engine.sock' },
      }),
  ],
  [
    'kubernetes-connection',
    { provider: '0', apiURL: 'https://localhost:6443' },
    to =>
      to.navigateToProviderConnection('0', {
        ...connection,
        connectionType: 'kubernetes',
        endpoint: { apiURL: 'https://localhost:6443' },
      }),
  ],
  [
    'vm-connection',
    { provider: '0', name: 'my machine' },
    to => to.navigateToProviderConnection('0', { ...connection, connectionType: 'vm' }),
  ],
  [
    'extensions-catalog',
    { searchTerm: 'kind' },
    to => to.navigateToExtensionsCatalog({ searchTerm: 'kind' }),
  ],
])('opens the page %s with %j', async (page, parameters, navigate) => {
  await navigate(manager);
  // Compares the complete list, so a second message would fail too. toEqual treats undefined
  // parameters like missing ones.
  expect(apiSender.sent).toEqual([{ name: 'navigate', data: [{ page, parameters }] }]);
});

// Each item differs from the known one in at least one value: the image only in its tag, old
// instead of latest, and the pod only in its kind. So each part of the lookup has to count.
test.each<[message: string, navigate: (to: NavigationManager) => Promise<void>]>([
  ['Container with id gone cannot be found.', to => to.navigateToContainerLogs('gone')],
  [
    'Image with id sha, engine id engine and tag old cannot be found.',
    to => to.navigateToImage('sha', 'engine', 'old'),
  ],
  ['Volume with id gone and engine id engine cannot be found.', to => to.navigateToVolume('gone', 'engine')],
  [
    'Pod with kind kubernetes, name pod and engine id engine cannot be found.',
    to => to.navigateToPod('kubernetes', 'pod', 'engine'),
  ],
  ['Contribution with name gone cannot be found.', to => to.navigateToContribution('gone')],
  ['Webview with id 2 cannot be found.', to => to.navigateToWebview('2')],
  ['Onboarding with extension id acme.gone cannot be found.', to => to.navigateToOnboarding('acme.gone')],
])('%s', async (message, navigate) => {
  await expect(navigate(manager)).rejects.toThrow(message);
  // The check comes before the message, so the page does not move to something that is not there.
  expect(apiSender.sent).toEqual([]);
});

test('a route runs its command, and is found in the search when it wants to be', async () => {
  // Returns its arguments behind a marker, which shows below that navigateToRoute passes them on
  // and hands back the command's result.
  const command = commandRegistry.registerCommand('open', (...args: unknown[]) => ['opened', ...args]);
  const plain = manager.registerRoute({ routeId: 'plain', commandId: 'open' });
  // The id alone makes the duplicate: the other command does not help, and the first route stays
  // usable.
  expect(() => manager.registerRoute({ routeId: 'plain', commandId: 'other' })).toThrow(
    'routeId plain is already registered.',
  );
  expect(await manager.navigateToRoute('plain', 1, 2)).toEqual(['opened', 1, 2]);
  plain.dispose();
  // A route without a searchEntry tells the page nothing, neither when registered nor when
  // disposed.
  expect(apiSender.sent).toEqual([]);
  await expect(manager.navigateToRoute('plain')).rejects.toThrow('navigation route plain does not exists.');

  const searchEntry = { label: 'Clusters', icon: 'fas fa-cube' };
  // Disposing the first route has freed its id, so plain can be registered again.
  const searchable = manager.registerRoute({ routeId: 'plain', commandId: 'open', searchEntry });
  // The command's id is left out of what the search gets.
  expect(manager.getSearchableRoutes()).toEqual([{ routeId: 'plain', ...searchEntry }]);
  // The route outlives its command. The command is looked up when navigating, and the error then
  // names it instead of the route being reported as missing.
  command.dispose();
  await expect(manager.navigateToRoute('plain')).rejects.toThrow(
    'navigation route plain registered an unknown command: open',
  );
  searchable.dispose();
  expect(manager.getSearchableRoutes()).toEqual([]);
  // One update for registering the searchable route and one for disposing it; the failed
  // navigation in between adds none.
  expect(apiSender.sent.map(({ name }) => name)).toEqual([
    'navigation-searchable-route-update',
    'navigation-searchable-route-update',
  ]);
});

test('an extension hears of steps of its own history only', () => {
  // The history writes to the console. Both methods are silenced, and the warnings are also
  // compared below.
  const logged = vi.spyOn(console, 'log').mockReturnValue();
  const warned = vi.spyOn(console, 'warn').mockReturnValue();
  const heard: string[] = [];
  // Listens for acme.kind only, so the step of acme.other further down finds no listener.
  manager.onDidNavigateToHistoryEntry('acme.kind', ({ id }) => heard.push(id));

  manager.pushHistoryEntry('acme.kind', { id: 'cluster-1', label: 'Cluster 1' });
  manager.navigateToHistoryEntry('acme.kind', 'cluster-1');
  // Causes a warning instead of an error, and heard does not grow.
  manager.navigateToHistoryEntry('acme.other', 'page');

  // The extension's id is put into the entry before it goes to the page.
  expect(apiSender.dataOf('navigation-history-push')).toEqual([
    { extensionId: 'acme.kind', id: 'cluster-1', label: 'Cluster 1' },
  ]);
  expect(heard).toEqual(['cluster-1']);
  expect(warned.mock.calls).toEqual([
    [
      '[navigation-history] navigated to history entry page for extension acme.other but no listener is registered',
    ],
  ]);
  // Restored by hand, so that later tests get the real console back.
  logged.mockRestore();
  warned.mockRestore();
});

test('offers its commands until it is disposed', async () => {
  // Runs by id through the registry, which works only because init has registered the commands.
  await commandRegistry.executeCommand('navigation.goBack');
  await commandRegistry.executeCommand('navigation.goForward');
  await commandRegistry.executeCommand('navigateToResources');
  expect(apiSender.sent).toEqual([
    { name: 'navigation-go-back', data: [] },
    { name: 'navigation-go-forward', data: [] },
    { name: 'navigate', data: [{ page: 'resources' }] },
  ]);
  // navigateToResources can be executed but is not listed here, so only two of the three commands
  // are in the palette.
  const inPalette = (): unknown[] => commandRegistry.getCommandPaletteCommands().map(({ title }) => title);
  expect(inPalette()).toEqual(['Navigation: Go Back', 'Navigation: Go Forward']);

  manager.dispose();
  expect(inPalette()).toEqual([]);
  // Leaving the palette is not enough: the handler has to be gone as well, or the command could
  // still be run by its id.
  expect(commandRegistry.hasCommand('navigation.goBack')).toBe(false);
});
