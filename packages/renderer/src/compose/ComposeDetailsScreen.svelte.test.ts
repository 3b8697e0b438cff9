/*
 * Follows the log page of a Compose project through the real route while its engine stops and
 * comes back. The test steers it through the provider and container stores, and the fake page
 * supplies one line of log. The three stages build on each other: logs shown, logs kept without an
 * engine, logs gone with the project.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { containersInfos } from '../containers/containersInfos.ts';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import RouteTableFrame from '../testing/RouteTableFrame.svelte';
import { composeLabels, sampleContainer } from '../testing/sampleContainer.ts';
// Loaded by its route only, which on a busy machine takes longer than the test waits.
import './ComposeDetailsScreen.svelte';

test('the logs of a project can be read while its engine is away, and go with its last container', async () => {
  // Sets both the store and the answer to a later request, so that loading the providers again
  // can't bring back the old status.
  const connect = (status: 'started' | 'stopped'): void => {
    const infos = [providerInfo({ containerConnections: [containerConnectionInfo({ status })] })];
    page.answer({ getProviderInfos: async () => infos });
    providerInfos.set(infos);
  };
  page.answer({
    findSilentEngines: async () => [],
    getCancellableTokenSource: async () => 1,
    cancelToken: async () => {},
    getConfigurationValue: async () => undefined,
    getContributedMenus: async () => [],
    listContainers: async () => [],
    // Delivers its line at once through the callback, as a stream with a single piece of data.
    logsContainer: async ({ callback }) => callback('data', 'port is taken\n'),
    telemetryPage: async () => {},
  });
  connect('started');
  const container = sampleContainer({ Labels: composeLabels('shop') });
  containersInfos.set([new ContainerUtils().getContainerInfoUI(container)]);
  // Chosen before the frame is rendered, so that it starts on the log page.
  router.goto('/compose/details/shop/docker.default/logs');
  const screen = await render(RouteTableFrame);
  const text = (): string => screen.container.textContent;
  await expect.poll(text).toContain('port is taken');

  connect('stopped');
  // An engine that is away lists no containers either. The empty list alone must not be taken for
  // the end of the project.
  containersInfos.set([]);
  await expect.poll(text).toContain('(engine not running)');
  expect(text()).toContain('port is taken');

  // The engine runs again and the list is still empty, so now the containers are really gone. The
  // text goes, while the page stays and names the project.
  connect('started');
  await expect.poll(text).not.toContain('port is taken');
  expect(text()).toContain('Log output of shop');
});
