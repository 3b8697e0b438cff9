/*
 * Checks in the browser what a list remembers between visits: search term, environment, scroll
 * position and focus. The tests drive the shared router within a real route table, against stores
 * filled by hand and a faked page interface. Going to an object's page and back keeps the visit,
 * while going to another list ends it. A search term in the address takes precedence over the one
 * that was typed.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { kubernetesContexts } from '../kubernetes/context/kubernetesContexts.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import RouteTableFrame from '../testing/RouteTableFrame.svelte';
import { VolumeUtils } from '../volumes/VolumeUtils.ts';
import { volumeListInfos } from '../volumes/volumeListInfos.ts';
import { router } from './Router.ts';

const volumeUtils = new VolumeUtils();

/**
 * Builds a volume as the list's store holds it; only the name and the engine differ between the
 * tests' volumes.
 */
const volume = (Name: string, engineId: string) =>
  volumeUtils.toVolumeInfoUI({
    ...{ Name, Driver: 'local', Mountpoint: '/', Scope: 'local', Labels: {}, Options: null },
    ...{ engineId, engineName: 'Docker', containersUsage: [], UsageData: { RefCount: 0, Size: -1 } },
  });

// The first time, it may take longer than a test waits.
beforeAll(() =>
  Promise.all([
    import('../containerList/ContainerListScreen.svelte'),
    import('../extensions/ExtensionsScreen.svelte'),
    import('../images/ImageListScreen.svelte'),
    import('../kubernetes/jobs/JobListScreen.svelte'),
    import('../volumes/VolumeDetailsScreen.svelte'),
    import('../volumes/VolumeListScreen.svelte'),
  ]),
);

beforeEach(() => {
  const context = (name: string) => containerConnectionInfo({ name, displayName: name });
  providerInfos.set([providerInfo({ containerConnections: [context('a'), context('b')] })]);
  kubernetesContexts.set([{ name: 'kind', cluster: 'kind', user: 'me', currentContext: true }]);
  page.answer({
    telemetryPage: async () => {},
    getContributedMenus: async () => [],
    getConfigurationValue: async () => true,
    findSilentEngines: async () => [],
  });
  // The router outlives a single test, so each one starts from the same address.
  router.goto('/');
});

test('who comes back from an object finds the list as it was, who opens the list finds all of it', async () => {
  // The names run from data-100 to data-299. With two engines that makes 400 rows, and each name
  // occurs twice until an environment is chosen.
  const names = Array.from({ length: 200 }, (_, index) => `data-${index + 100}`);
  volumeListInfos.set(
    ['docker.a', 'docker.b'].flatMap(engineId => names.map(name => volume(name, engineId))),
  );
  const screen = await render(RouteTableFrame);
  screen.container.style.height = '500px';
  router.goto('/volumes');
  const search = screen.getByLabelText('search volumes');
  // The term is in 100 of the 200 names, data-200 to data-299, and so in the name that is opened
  // below.
  await userEvent.fill(search, 'data-2');
  await screen.getByRole('group', { name: 'Environment' }).getByRole('button').first().click();
  await screen.getByRole('button', { name: 'b', exact: true }).click();
  await screen.getByRole('columnheader', { name: 'Name' }).click();
  const content = () => screen.getByRole('region', { name: 'content' }).element();
  content().scrollTop = 3000;
  const name = screen.getByRole('button', { name: 'data-245' });
  await expect.element(name).toBeVisible();
  name.element().focus();
  // Read after focusing, since focus can itself scroll the list.
  const { scrollTop } = content();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('heading', { name: 'data-245' })).toBeVisible();

  // Back from the object's page: focus, scroll position, term and environment must all be as they
  // were.
  router.goto('/volumes');
  await expect.element(name).toHaveFocus();
  expect(content().scrollTop).toBe(scrollTop);
  await expect.element(search).toHaveValue('data-2');
  await expect
    .element(screen.getByRole('group', { name: 'Environment' }))
    .toHaveTextContent('Environment: b');

  // Another list in between ends the visit, so the volumes are then shown from the start.
  router.goto('/images');
  await expect.element(screen.getByLabelText('search images')).toBeVisible();
  router.goto('/volumes');
  // This name doesn't contain the earlier term, so its row proves that the filter is gone. Both
  // engines have it, hence the first match.
  await expect.element(screen.getByRole('row', { name: 'data-100' }).first()).toBeVisible();
  await expect.element(search).toHaveValue('');
  await expect
    .element(screen.getByRole('group', { name: 'Environment' }))
    .toHaveTextContent('Environment: All');
});

test('who comes back to rows that are higher than expected finds them in their places, and the own one in any case', async () => {
  const style = document.head.appendChild(document.createElement('style'));
  // Fixed heights make the rows higher than the list expects: 90 pixels for the first volumes, 200
  // for those added later.
  style.textContent =
    '[aria-label^=data][role=row] { height: 90px } [aria-label^=another][role=row] { height: 200px }';
  // The style applies to the whole document and would change the rows of later tests.
  onTestFinished(() => style.remove());
  const list = (prefix: string, length: number) =>
    Array.from({ length }, (_, index) => volume(`${prefix}-${index + 100}`, 'docker.a'));
  const volumes = list('data', 200);
  volumeListInfos.set(volumes);
  const screen = await render(RouteTableFrame);
  screen.container.style.height = '500px';
  router.goto('/volumes');
  const name = screen.getByRole('button', { name: 'data-150' });
  const content = screen.getByRole('region', { name: 'content' });
  await expect.element(content).toBeVisible();
  // As with the wheel, so that all rows on the way are drawn.
  while (!name.query()) {
    content.element().scrollTop += 300;
    // One frame for each step gives the list time to draw the rows it has reached. A step of 300
    // pixels is less than the 500 of the container, so none is skipped.
    await new Promise(requestAnimationFrame);
  }
  name.element().focus();
  const visitObject = async (): Promise<void> => {
    await userEvent.keyboard('{Enter}');
    await expect.element(screen.getByRole('heading', { name: 'data-150' })).toBeVisible();
  };
  const comeBack = async (): Promise<void> => {
    router.goto('/volumes');
    await expect.element(name).toHaveFocus();
    // Waits three more frames after the focus has returned, so that a late shift of the rows is
    // measured too.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  };

  // The place on the screen is compared, not the scroll position, which may differ when row
  // heights are estimated.
  const { top } = name.element().getBoundingClientRect();
  await visitObject();
  await comeBack();
  expect(Math.abs(name.element().getBoundingClientRect().top - top)).toBeLessThan(3);

  await visitObject();
  // Changes the list while the object's page is open. The ten new rows take 2000 pixels, four
  // times the container's height, so the old scroll position alone might not show the row.
  volumeListInfos.set([...list('another', 10), ...volumes]);
  await comeBack();
  // With other rows added, the exact place no longer counts, only that the focused row can be
  // seen.
  await expect.element(name).toBeInViewport();
});

// Each row has the list's address, the name in its search label, an address that may carry a term,
// and that term. The jobs have none, so there the typed text has to survive.
test.each([
  ['/containers', 'containers', '/containers?filter=web', 'web'],
  ['/kubernetes/jobs', 'Jobs', '/kubernetes/jobs', ''],
  ['/extensions', 'extensions', '/extensions?screen=catalog&searchTerm=kind', 'kind'],
])('%s is searched for what the address names', async (url, title, addressed, term) => {
  await render(RouteTableFrame);
  const search = browser.getByLabelText(`search ${title}`);
  router.goto(url);
  await userEvent.fill(search, 'own');
  // Pages of objects, also of another kind than the list's own, must not end the visit.
  for (const page of ['/volumes/data/docker.a/summary', '/containers/1/export']) {
    router.goto(page);
    // Waits until the list has gone; otherwise the next check could pass on the old field.
    await expect.element(search).not.toBeInTheDocument();
    router.goto(url);
    await expect.element(search).toHaveValue('own');
  }
  router.goto('/volumes/data/docker.a/summary');
  router.goto(addressed);
  // A term in the address wins over the typed one; without it, "own" is still there.
  await expect.element(search).toHaveValue(term || 'own');
  router.goto(url);
  // Going on to the plain address clears the term that came from the address, and "own" doesn't
  // return.
  if (term) await expect.element(search).toHaveValue('');
});
