/*
 * Tests the registry through the fake page: a map stands for the configuration, events announce
 * changes, and the results are read from the store and from the calls to `sendNavigationItems`.
 * The registry is state of its module and outlives a test, so the first one, which sends
 * `system-ready`, builds the entries that the later ones use. Refreshes are asynchronous, hence
 * the polling.
 */
import '../../testing/fakePage.ts';
import type { WebviewInfo } from '@velkor-desktop/core-api/webview-info';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { imagesInfos } from '../../images/imagesInfos.ts';
import { kubernetesContexts } from '../../kubernetes/context/kubernetesContexts.ts';
import { page } from '../../testing/fakePage.ts';
import { webviews } from '../../webviews/webviews.ts';
import { navigationRegistry } from './navigationRegistry.ts';

const RESOURCES = ['Containers', 'Pods', 'Images', 'Volumes', 'Networks', 'Secrets'];

const settings = new Map<string, unknown>();

const names = (): string[] => get(navigationRegistry).map(({ name }) => name);
const entry = (name: string) => get(navigationRegistry).find(other => other.name === name);

/**
 * Changes a setting and waits until the main process has been told something. An earlier call in
 * the same test satisfies the wait too, so what the change leads to is polled for afterwards.
 */
async function change(key: string, value: unknown): Promise<void> {
  settings.set(key, value);
  page.send('configuration-changed', { key });
  await vi.waitFor(() => expect(window.sendNavigationItems).toHaveBeenCalled());
}

beforeEach(() => {
  settings.clear();
  page.answer({
    getConfigurationValue: async key => settings.get(key),
    getConfigurationProperties: async () => ({}),
    sendNavigationItems: async () => {},
    listExtensions: async () => [],
    listContributions: async () => [],
    getProviderInfos: async () => [],
  });
});

test('the Kubernetes pages come and go before those of the extensions', async () => {
  settings.set('kubernetes.useInternalKubernetes', true);
  window.dispatchEvent(new Event('system-ready'));
  await expect.poll(names).toEqual([...RESOURCES, 'Kubernetes', 'Extensions', 'Extensions']);

  await change('kubernetes.useInternalKubernetes', false);
  await expect.poll(names).toEqual([...RESOURCES, 'Extensions', 'Extensions']);
  await change('kubernetes.useInternalKubernetes', true);
  // Wanted twice in a row, the entry must still be there only once.
  await change('kubernetes.useInternalKubernetes', true);
  await expect.poll(names).toEqual([...RESOURCES, 'Kubernetes', 'Extensions', 'Extensions']);

  expect(entry('Kubernetes')?.items).toEqual([]);
  kubernetesContexts.set([{ name: 'kind', cluster: '', user: '', currentContext: true }]);
  // The dashboard, the port forwards and nine resource lists.
  expect(entry('Kubernetes')?.items).toHaveLength(11);
});

const view: WebviewInfo = {
  id: '1',
  name: 'Scan',
  viewType: '',
  sourcePath: '',
  html: '',
  uuid: '',
  state: {},
};

test('the main process hears of the pages of extensions as they come and go', async () => {
  const told = () =>
    vi.mocked(window.sendNavigationItems).mock.lastCall?.[0].some(({ name }) => name === 'Scan');
  // Something has to read the items in an effect, as a component would, to keep the stores behind
  // them subscribed while pages come and go.
  const hide = $effect.root(() => {
    $effect(() => void get(navigationRegistry).at(-1)?.items);
  });
  webviews.set([view]);
  await expect.poll(told).toBe(true);
  webviews.set([]);
  await expect.poll(told).toBe(false);
  hide();
});

test('what the user hides is hidden wherever it comes from, and told to the main process', async () => {
  // One page shares its name with a resource entry, so a single hidden name must cover both.
  webviews.set([view, { ...view, id: '2', name: 'Pods' }]);
  await change('navbar.disabledItems', ['Pods', 'Scan']);
  await expect.poll(() => entry('Pods')?.hidden).toBe(true);

  const items = get(navigationRegistry).at(-1)?.items;
  expect(items?.map(({ name, hidden }) => [name, hidden])).toEqual([
    ['Scan', true],
    ['Pods', true],
  ]);
  const told = vi.mocked(window.sendNavigationItems).mock.lastCall?.[0] ?? [];
  // A name is told once: `Pods` stands where the resource entry is, before the items of the group,
  // although one of these has that name too.
  expect(told.filter(({ visible }) => !visible).map(({ name }) => name)).toEqual(['Pods', 'Scan']);
  expect(told.filter(({ name }) => name === 'Extensions')).toHaveLength(1);
});

test('an entry counts and offers what its store holds', () => {
  const image = {
    Id: `sha256:${'a'.repeat(64)}`,
    Digest: '',
    Created: 0,
    Size: 0,
    isManifest: false,
    engineId: 'docker',
    engineName: 'Docker',
    engineType: 'docker' as const,
  };
  imagesInfos.set([{ ...image, RepoTags: ['redis:7'] }, image]);
  const images = entry('Images');
  expect(images?.counter).toBe(2);
  expect(images?.destinations.map(({ name }) => name)).toEqual([
    'Image: redis:7',
    'Image: aaaaaaaaaaaa',
    'Images (2)',
  ]);
  // The second image has no `RepoTags`: its page gets the placeholder as tag, while its name is
  // made from the id.
  expect(images?.destinations[1]).toMatchObject({ page: 'image', parameters: { tag: '<none>' } });
});
