/*
 * Checks how connections are grouped by engine, how settings become usage figures, and what the
 * health overview offers in different states. The first two tests call plain functions. The others
 * fill the stores, render the component and look at the window calls, the alert or the route that
 * a click leads to.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { get } from 'svelte/store';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { containersInfos } from '../../containers/containersInfos.ts';
import { onboardingList } from '../../extensions/onboardingList.ts';
import { router } from '../../navigation/Router.ts';
import {
  connectionResourceUsage,
  usageDisplayMetrics,
} from '../../preferences/connections/connectionResourceUsage.ts';
import { providerInfos } from '../../stores/providerInfos.ts';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../../testing/providerRecords.ts';
import { groupConnections } from './groupConnections.ts';
import SystemHealthOverview from './SystemHealthOverview.svelte';

/**
 * `as const` keeps the status a literal, which the connection types ask for, instead of a mere
 * string.
 */
const abilities = {
  canStart: false,
  canStop: false,
  canEdit: false,
  canDelete: false,
  status: 'started',
} as const;
const cluster = (name: string) =>
  ({ ...abilities, connectionType: 'kubernetes', name, endpoint: { apiURL: 'https://localhost' } }) as const;
const machine = (name: string) => ({ ...abilities, connectionType: 'vm', name }) as const;

beforeEach(() => {
  containersInfos.set([]);
  page.answer({ telemetryTrack: async () => {}, getConfigurationValue: async () => undefined });
});

test('puts clusters and machines to the engine in which they run', () => {
  // The machine 'one' shares its name with an engine of its provider, 'alone' doesn't. The
  // clusters come from another provider, so only a container can tie them to an engine.
  const providers = [
    providerInfo({
      id: 'velkor',
      containerConnections: [
        containerConnectionInfo({ name: 'one' }),
        containerConnectionInfo({ name: 'two' }),
      ],
      vmConnections: [machine('one'), machine('alone')],
    }),
    providerInfo({ id: 'kind', internalId: '1', kubernetesConnections: [cluster('dev'), cluster('far')] }),
  ];
  // The label's value names the cluster, and `velkor.two` is the id of the engine 'two' of the
  // provider `velkor`.
  const containers = [{ engineId: 'velkor.two', labels: { 'io.x-k8s.kind.cluster': 'dev' } }];
  // Gives one list for each engine, its name before those of its children, and as the last list
  // the names of what stands alone.
  const group = (running: typeof containers) => {
    const { engines, standalone } = groupConnections(providers, running);
    const names = engines.map(({ connection, children }) => [
      connection.name,
      ...children.map(c => c.connection.name),
    ]);
    return [...names, standalone.map(({ connection }) => connection.name)];
  };
  // 'dev' is found in a label and goes to 'two'. No label has 'far', so it stands alone after
  // 'alone', whose provider comes first.
  expect(group(containers)).toEqual([
    ['one', 'one'],
    ['two', 'dev'],
    ['alone', 'far'],
  ]);
  // Without containers 'dev' loses its engine, while the machine 'one' keeps its own, since it is
  // matched by name.
  expect(group([])).toEqual([['one', 'one'], ['two'], ['alone', 'dev', 'far']]);
});

test('reads from the settings what a connection uses of what it has', () => {
  // The CPUs have a usage of 25 percent, the memory has none and counts as 0, and the disk has no
  // value and is left out.
  const usage = connectionResourceUsage([
    { id: 'm.cpus', format: 'cpu', value: 4, description: 'CPUs' },
    { id: 'm.cpusUsage', format: 'cpuUsage', value: 25 },
    { id: 'm.memory', format: 'memory', value: 2_000_000_000, description: 'Memory' },
    { id: 'm.disk', format: 'diskSize' },
  ]);
  expect(usage && usageDisplayMetrics(usage)).toEqual([
    { title: 'CPUs', value: 4, percent: 25 },
    { title: 'Memory', value: '2 GB', percent: 0 },
  ]);
  // Settings without any resource give undefined, not an empty usage.
  expect(connectionResourceUsage([{ id: 'm.user', format: 'text', value: 'me' }])).toBeUndefined();
});

// Each row has the case, the fields of the provider and of the connection, the button's name, and
// the effect: 'start' or a part of the route.
test.each<[string, Partial<ProviderInfo>, Partial<ProviderContainerConnectionInfo>, string, string]>([
  ['stopped', { canStart: true }, { status: 'stopped' }, 'Start Docker', 'start'],
  ['failed', { canStart: true }, { status: 'unknown', error: 'no memory' }, 'Retry Docker', 'start'],
  ['not ours to start', {}, { status: 'stopped' }, 'View', '/preferences/container-connection/view/'],
  [
    'unknown',
    {},
    { status: 'unknown' },
    'See Details in Resources',
    '/preferences/container-connection/view/',
  ],
])('offers what helps with an engine that is %s', async (_case, provider, connection, button, effect) => {
  // The route outlives a test, so it is reset lest an earlier one satisfy the check below.
  router.goto('/');
  const connections = [containerConnectionInfo(connection)];
  providerInfos.set([providerInfo({ ...provider, containerConnections: connections })]);
  page.answer({
    // The start fails in each case, so that its message can be looked for in the alert.
    startProviderConnectionLifecycle: async () => {
      throw new Error('The port is taken');
    },
  });
  const screen = await render(SystemHealthOverview);
  await screen.getByRole('button', { name: button }).click();
  if (effect === 'start') {
    expect(window.startProviderConnectionLifecycle).toHaveBeenCalledOnce();
    // An error that the connection already has is the one shown: 'no memory', though the start
    // fails as well.
    const problem = connection.error ?? 'The port is taken';
    await expect.element(screen.getByRole('alert')).toHaveTextContent(problem);
  } else {
    expect(get(router).url).toContain(effect);
  }
});

test.each([
  ['its own onboarding', ['acme.machines'], '/preferences/onboarding/acme.machines'],
  ['the resources', [], '/preferences/resources'],
])('leads to the set-up of what has no engine yet, in %s', async (_place, extensions, url) => {
  const workflow = { title: '', steps: [], enablement: 'true', removable: false, displayName: '', icon: '' };
  // The onboarding is found by the extension's id, which must equal the provider's `extensionId`.
  // In the second case the list is empty, and the resources are the way out.
  onboardingList.set(extensions.map(extension => ({ ...workflow, extension, name: extension })));
  const creation = { containerProviderConnectionCreation: true, extensionId: 'acme.machines' };
  providerInfos.set([providerInfo({ ...creation, name: 'Machines', status: 'installed' })]);
  const screen = await render(SystemHealthOverview);
  await screen.getByRole('button', { name: 'Set up Machines' }).click();
  expect(get(router).url).toBe(url);
});
