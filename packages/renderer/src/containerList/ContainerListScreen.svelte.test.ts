/*
 * Drives the whole containers list in a browser, from the records in the stores to the calls that
 * reach the engine. `publish` fills the container store, `page.answer` supplies the functions that
 * the screen calls on `window`, and `show` renders the screen with locators for its rows. The
 * stores are shared by the tests: `beforeEach` resets the search, the providers and the common
 * answers, but not the containers, so a test that depends on rows publishes its own. Most checks
 * poll, since rows and calls follow a change only after a while.
 */
import '../testing/fakePage.ts';
import type { ContainerInfo } from '@velkor-desktop/core-api/container-info';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { type Locator, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { containersInfos, containersStore } from '../containers/containersInfos.ts';
import { router } from '../navigation/Router.ts';
import { PodUtils } from '../pods/PodUtils.ts';
import { podCreationHolder } from '../pods/podCreationHolder.ts';
import { podsInfos } from '../pods/podsInfos.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import { composeLabels, sampleContainer } from '../testing/sampleContainer.ts';
import ContainerListScreen from './ContainerListScreen.svelte';

const containerUtils = new ContainerUtils();

/**
 * Replaces the whole list: a container that a later call leaves out is gone.
 */
function publish(...containers: ContainerInfo[]): void {
  containersInfos.set(containers.map(container => containerUtils.getContainerInfoUI(container)));
}

/**
 * Engines report names with a leading slash. `fields` is spread last, so it can override the name
 * as well.
 */
const named = (name: string, fields: Partial<ContainerInfo> = {}): ContainerInfo =>
  sampleContainer({ Names: [`/${name}`], ...fields });

/**
 * The pod's name is the same for every engine and only the ids differ, which gives two pods that
 * can't be told apart by name.
 */
const podOf = (engineId: string): Partial<ContainerInfo> => ({
  engineId,
  pod: { id: `pod of ${engineId}`, name: 'my-pod', status: 'Running', engineId },
});

async function show(searchTerm = '') {
  const screen = await render(ContainerListScreen, { searchTerm });
  // Exact, or `web` would also find a row such as `web-1`.
  const row = (name: string): Locator => screen.getByRole('row', { name, exact: true });
  return {
    screen,
    row,
    search: screen.getByLabelText('search containers'),
    // The labels of the rows in the order shown, groups and containers alike; rows without a label
    // are dropped. It is a function so that `expect.poll` can read the page anew each time.
    names: () =>
      screen
        .getByRole('row')
        .elements()
        .map(element => element.ariaLabel)
        .filter(Boolean),
    select: (name: string) => row(name).getByTitle('Toggle container').click(),
  };
}

beforeEach(() => {
  // The pattern lives in a store that outlasts the rendered screen, so one test's search would
  // carry over into the next.
  containersStore.searchPattern.set('');
  const docker = containerConnectionInfo();
  providerInfos.set([providerInfo({ containerConnections: [docker] })]);
  page.answer({
    getContributedMenus: async () => [],
    getConfigurationValue: async () => true,
    findSilentEngines: async () => [],
    // Answers every question with its first button, which is how the deletions below get
    // confirmed.
    showMessageBox: async ({ buttons }) => ({ response: String(buttons?.[0]) }),
  });
});

test('the search field, the tabs and the address choose among the containers of each group', async () => {
  publish(
    named('shop-web-1', { Labels: composeLabels('shop') }),
    named('shop-db-1', { Labels: composeLabels('shop'), State: 'exited' }),
    named('cache', { State: 'exited' }),
  );
  const { screen, search, names } = await show('db');
  // The group's row comes first, then the container without the project's prefix: `shop-db-1` is
  // listed as `db-1`.
  await expect.poll(names).toEqual(['shop', 'db-1']);
  // The total still counts `web-1`, which the search hides.
  await expect.element(screen.getByText('2 containers (1 filtered)')).toBeVisible();

  // A project's name finds all that belongs to it.
  await userEvent.fill(search, 'SHOP');
  await expect.poll(names).toEqual(['shop', 'web-1', 'db-1']);
  // Neither does its engine call the container by the name in the list.
  await userEvent.fill(search, 'shop-db-1');
  await expect.poll(names).toEqual(['shop', 'db-1']);
  await userEvent.fill(search, 'SHOP');
  // The tab adds its word to the text in the field, so both apply: of the two containers of
  // `shop`, only the exited one is left.
  await screen.getByRole('button', { name: 'Stopped' }).click();
  await expect.element(search).toHaveValue('SHOP is:stopped');
  await expect.poll(names).toEqual(['shop', 'db-1']);

  await userEvent.fill(search, 'nothing is:running');
  // Clearing removes the free text and keeps the word of the tab. `cache` stays out because it is
  // exited.
  await screen.getByRole('button', { name: 'Clear filter' }).click();
  await expect.element(search).toHaveValue('is:running');
  await expect.poll(names).toEqual(['shop', 'web-1']);
});

test('what the address searches for goes with it', async () => {
  const { screen, search } = await show('my-pod');
  await expect.element(search).toHaveValue('my-pod');
  // The screen stays mounted here, so it has to follow a changed `searchTerm` and not just read it
  // once.
  await screen.rerender({ searchTerm: '' });
  await expect.element(search).toHaveValue('');
  await userEvent.fill(search, 'own');
  // A new term from the address also replaces what was typed by hand.
  await screen.rerender({ searchTerm: 'my-pod' });
  await expect.element(search).toHaveValue('my-pod');
});

test('names from outside are text', async () => {
  // Inserted as markup, this would become an `img` element; as text it shows up literally.
  const name = '<img src=x onerror=alert(1)>';
  // Puts the text in all three places that come from outside: a container's name, a project's name
  // and an image.
  publish(named(name), named('web', { Labels: composeLabels(name), Image: name }));
  const { screen } = await show();
  // Waits for the rows first, since an empty page has no `img` either.
  await expect.element(screen.getByText(`${name} (compose)`)).toBeVisible();
  expect(screen.container.querySelector('img')).toBeNull();
});

test('an open menu, the focus and the selection outlive new records of the engine', async () => {
  const [web, db] = [named('web'), named('db')];
  publish(web, db);
  const { screen, row, select } = await show();
  await select('web');
  await row('web').getByRole('button', { name: 'kebab menu' }).click();
  const button = row('db').getByRole('button', { name: 'Delete Container' });
  button.element().focus();

  // The copies are new objects with the same ids, so whatever the screen remembers has to be tied
  // to the ids. The changed state and the extra row show when the new records have arrived.
  publish({ ...web, State: 'exited' }, { ...db }, named('new'));
  await expect.element(row('new')).toBeVisible();
  await expect.element(row('web').getByRole('button', { name: 'Start Container' })).toBeVisible();
  // An entry of the menu opened above, so it is visible only while that menu is still open.
  await expect.element(screen.getByRole('button', { name: 'Open Logs' })).toBeVisible();
  await expect.element(button).toHaveFocus();
  await expect.element(screen.getByText('On 1 selected items.')).toBeVisible();
});

test('of two pods with one name, only the selected one is deleted, after new records too', async () => {
  const one = named('one', podOf('velkor.one'));
  const two = named('two', podOf('velkor.two'));
  const alone = named('alone');
  publish(one, two, alone);
  const removePod = vi.fn(async () => {});
  const deleteContainer = vi.fn(async () => {});
  page.answer({ removePod, deleteContainer });
  const { screen, select } = await show();
  // A pod's containers go with it only.
  await select('one');
  // A selected container inside a pod is no target by itself, which leaves the action with nothing
  // to do.
  await expect.element(screen.getByTitle('Select the whole group to delete its containers')).toBeDisabled();
  // Taken by position, since the name `my-pod` would match two rows.
  await screen.getByTitle('Toggle container').nth(1).click();
  await select('alone');
  publish({ ...one }, { ...two }, { ...alone });
  // The pod, its container and the other one.
  await expect.element(screen.getByText('On 3 selected items.')).toBeVisible();

  await screen.getByLabelText('Delete selected containers and pods').click();
  // The engine and the id tell the two pods apart. `one` was selected too, but isn't deleted
  // separately, because its pod takes it along.
  await expect.poll(() => removePod.mock.calls).toEqual([['velkor.one', 'pod of velkor.one']]);
  await expect.poll(() => deleteContainer.mock.calls).toEqual([['docker.default', alone.Id]]);
  // Three rows are selected, but the question counts containers: one in the pod, plus `alone`.
  expect(vi.mocked(window.showMessageBox).mock.calls[0]?.[0].message).toBe(
    'Are you sure you want to delete 2 containers?',
  );
});

test('what is being deleted can’t be started, since it was stopped for that', async () => {
  // Never resolved, so everything stays in the middle of being deleted until the test ends.
  const deletion = Promise.withResolvers<void>();
  page.answer({ removePod: () => deletion.promise, deleteContainer: () => deletion.promise });
  const Labels = composeLabels('shop');
  publish(named('one', podOf('velkor.one')), named('shop-db-1', { Labels }), named('alone'));
  const pod = { Id: 'pod of velkor.one', Name: 'my-pod', Status: 'Running', Created: '', Containers: [] };
  // Has the id and engine that `podOf` gives, so that this record and the group in the list are
  // the same pod.
  podsInfos.set([
    new PodUtils().getPodInfoUI({ ...pod, kind: 'velkor', engineId: 'velkor.one', engineName: 'Velkor' }),
  ]);
  const { screen, row } = await show();
  const run = screen.getByLabelText('Run selected containers and pods');
  await screen.getByTitle('Toggle all').click();
  await expect.element(run).toBeEnabled();
  await screen.getByLabelText('Delete selected containers and pods').click();
  await expect.element(run).toBeDisabled();
  for (const [name, kind] of [
    ['my-pod', 'Pod'],
    ['shop', 'Compose'],
    ['alone', 'Container'],
  ] as const) {
    await expect.element(row(name).getByRole('button', { name: `Start ${kind}` })).toBeDisabled();
    await row(name).getByRole('button', { name: 'kebab menu' }).click();
    // The entry is looked up on the whole screen, so each menu is closed before the next row's is
    // opened.
    const restart = screen.getByRole('button', { name: `Restart ${kind}` });
    await expect.element(restart).toHaveAttribute('aria-disabled', 'true');
    await userEvent.keyboard('{Escape}');
  }
  // `beforeEach` doesn't empty this store, and the pod would show up in later tests.
  podsInfos.set([]);
});

test('of a compose project goes what is shown, as the question says', async () => {
  const Labels = composeLabels('shop');
  const worker = named('shop-worker-1', { Labels, State: 'exited' });
  const db = named('shop-db-1', { Labels });
  // The third container belongs to a project of the same name on another engine. That makes a
  // second group with its own delete button, hence `first()` below, and its container must be left
  // alone.
  publish(worker, db, named('shop-worker-1', { Labels, State: 'exited', engineId: 'docker.other' }));
  const deleteContainer = vi.fn(async () => {});
  // One mock stands behind both ways to delete, so a deletion by label, which would take the
  // hidden containers too, would show up among the calls.
  page.answer({ deleteContainer, deleteContainersByLabel: deleteContainer });
  const { screen } = await show();
  const remove = screen.getByRole('button', { name: 'Delete Compose' }).first();
  const question = () => vi.mocked(window.showMessageBox).mock.lastCall?.[0].message;
  await screen.getByRole('button', { name: 'Stopped' }).click();
  // Waits until the filter has taken effect; otherwise the click could still delete both
  // containers.
  await expect.element(screen.getByText('db-1')).not.toBeInTheDocument();
  await remove.click();
  await expect.poll(() => deleteContainer.mock.calls).toEqual([['docker.default', worker.Id]]);
  expect(question()).toContain('delete compose shop (1 container, 0 running)?');

  await screen.getByRole('button', { name: 'All' }).click();
  // The mock removes nothing from the store, so `worker` is still listed and counted: two
  // containers, of which `db` runs.
  await remove.click();
  // Skips the call from the first round.
  await expect.poll(() => deleteContainer.mock.calls.slice(1)).toContainEqual(['docker.default', db.Id]);
  expect(question()).toContain('delete compose shop (2 containers, 1 running)?');
});

test('a bulk start leaves alone what runs, wakes what is paused and goes on after a failure', async () => {
  const states = ['running', 'paused', 'exited', 'created'];
  // The id of each container is its state, so the calls below read as states.
  publish(...states.map(State => named(State, { State, Id: State })));
  const startContainer = vi.fn(async (_engineId: string, id: string) => {
    if (id === 'exited') throw new Error('port is taken');
  });
  const unpauseContainer = vi.fn(async () => {});
  // What uses another's network can start only after it.
  const getContainerInspect = async () => JSON.parse('{"HostConfig":{"NetworkMode":"container:created"}}');
  // Every container claims to use the network of `created`, so that one has to start before
  // `exited`, although it is listed after it.
  page.answer({ startContainer, unpauseContainer, getContainerInspect });
  // The failure is logged on purpose; this keeps it out of the test's output.
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { screen } = await show();
  await screen.getByTitle('Toggle all').click();
  await screen.getByLabelText('Run selected containers and pods').click();

  // In the order published. The engine sends no events here, so what was started stays at
  // `STARTING`, while the failed one goes back to `EXITED`.
  await expect
    .poll(() => get(containersInfos).map(({ state }) => state))
    .toEqual(['RUNNING', 'STARTING', 'EXITED', 'STARTING']);
  expect(startContainer.mock.calls.map(([, id]) => id)).toEqual(['created', 'exited']);
  expect(unpauseContainer).toHaveBeenCalledExactlyOnceWith('docker.default', 'paused');
  expect(get(containersInfos)[2]?.actionError).toBe('port is taken');
  await expect.element(screen.getByLabelText('Run selected containers and pods')).toBeEnabled();
  errors.mockRestore();
});

test('hands the selected containers to the form that makes a pod of them', async () => {
  const ports = [{ PrivatePort: 80, PublicPort: 8080, Type: 'tcp' }];
  publish(named('web', { Id: 'web', Ports: ports }), named('other'));
  const { screen, select } = await show();
  await select('web');
  await screen.getByRole('button', { name: 'Create Pod' }).click();
  // Only the selected container is handed over, with its ports unchanged.
  expect(get(podCreationHolder)).toEqual({
    name: 'my-pod',
    containers: [{ id: 'web', name: 'web', engineId: 'docker.default', ports }],
  });
  expect(get(router).path).toBe('/pod-create-from-containers');
});

/** An engine that has nothing to tell is asked again after a while. */
const ONCE_ASKED_AGAIN = { timeout: 30_000 };

test('without containers offers a first one; without an engine says so', async () => {
  publish();
  const image = 'public.ecr.aws/docker/library/hello-world:latest';
  const createAndStartContainer = vi.fn(async () => ({ engineId: '', id: '' }));
  page.answer({
    pullImage: async () => {},
    // The image is still not listed after the pull, so the first container can't be made and the
    // failure gets reported.
    listImages: async () => [],
    createAndStartContainer,
    telemetryTrack: async () => {},
  });
  // The engine has only just started, and isn't asked for its containers yet.
  const findSilentEngines = vi.fn(async () => [{ engineId: 'docker.default', name: 'Docker' }]);
  page.answer({ listContainers: async () => [], findSilentEngines });
  const { screen } = await show();
  // Without this wait the next check could pass before the engine was found silent. While it is
  // silent, an empty list proves nothing.
  await expect.poll(() => findSilentEngines).toHaveBeenCalled();
  await expect.element(screen.getByText('No containers')).not.toBeInTheDocument();
  page.answer({ findSilentEngines: async () => [] });
  // A new array with the same providers, so that the store's subscribers are told again.
  providerInfos.update(providers => [...providers]);
  await screen.getByRole('button', { name: 'Start your first container' }).click(ONCE_ASKED_AGAIN);
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[0]?.[0])
    .toMatchObject({
      title: 'Run Container Failed',
      message: `Could not find ${image} in images`,
    });
  expect(createAndStartContainer).not.toHaveBeenCalled();
  // With a filter on, an empty list doesn't mean that there are no containers, so a first one
  // isn't offered.
  await screen.getByRole('button', { name: 'Stopped' }).click();
  await expect.element(screen.getByRole('heading', { name: 'No stopped containers' })).toBeVisible();
  await expect
    .element(screen.getByRole('button', { name: 'Start your first container' }))
    .not.toBeInTheDocument();

  providerInfos.set([]);
  await expect.element(screen.getByText('No Container Engine')).toBeVisible();
});

test('containers that an engine can’t list aren’t called missing', async () => {
  publish();
  page.answer({
    listContainers: async () => [],
    findSilentEngines: async () => [{ engineId: 'docker', name: 'Docker', error: 'no space left on device' }],
  });
  const { screen } = await show();
  // An engine that gave an error is shown with it; the one further down, without an error, is only
  // said not to have answered yet.
  await expect.element(screen.getByText('Docker: no space left on device'), ONCE_ASKED_AGAIN).toBeVisible();
  await expect.element(screen.getByText('No containers')).not.toBeInTheDocument();

  page.answer({ findSilentEngines: async () => [{ engineId: 'broken', name: 'Broken' }] });
  const message = screen.getByText('Broken has not answered yet.', { exact: true });
  await expect.element(message, ONCE_ASKED_AGAIN).toBeVisible();
  // Where something happens all the time it is always late, but has listed them since.
  const listed = Date.now();
  // `listed` is the only difference from the answer before, and it is enough for the empty list to
  // be believed.
  page.answer({ findSilentEngines: async () => [{ engineId: 'broken', name: 'Broken', listed }] });
  await expect.element(screen.getByText('No containers'), ONCE_ASKED_AGAIN).toBeVisible();
});
