/*
 * Checks the actions of a Compose group in the containers list: which buttons its containers'
 * states allow, what shows while a start is running, and how long the mark of a failure stays.
 * `show` fills the shared store, renders the row and renders it again on each change, so the tests
 * act on the store or the buttons and then look at the row. Engine calls are answered by the fake
 * page.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import ContainerListActionsCell from '../containerList/ContainerListActionsCell.svelte';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { containersInfos, containersStore } from '../containers/containersInfos.ts';
import { page } from '../testing/fakePage.ts';
import { composeLabels, sampleContainer } from '../testing/sampleContainer.ts';

const containerUtils = new ContainerUtils();

/** The group's row of the containers list, which follows the store. What runs "once" is no service. */
async function show(...states: string[]) {
  containersInfos.set(
    states.map(state => {
      // `exited once` gives the state `exited` and a one-off label of `True`; plain `exited`
      // leaves `once` undefined and gives `False`.
      const [State, once] = state.split(' ');
      const Labels = { ...composeLabels('shop'), 'com.docker.compose.oneoff': once ? 'True' : 'False' };
      return containerUtils.getContainerInfoUI(sampleContainer({ State, Labels }));
    }),
  );
  // Computed from the store on each call, because a group object made earlier would not show later
  // changes. All sample containers belong to the project `shop`, so the first group is the only
  // one.
  const group = () => {
    const [first] = containerUtils.getContainerGroups(get(containersInfos));
    if (!first) throw new Error('There is no group');
    return first;
  };
  const screen = await render(ContainerListActionsCell, { object: group() });
  // A subscriber is also called at once, so the row is rendered a second time right away with the
  // same containers.
  containersInfos.subscribe(() => void screen.rerender({ object: group() }));
  return {
    screen,
    // `Start Compose` becomes `Start`, and the last two buttons of the row are left out.
    titles: () =>
      screen
        .getByRole('button')
        .elements()
        .map(({ ariaLabel }) => ariaLabel?.replace(' Compose', ''))
        .slice(0, -2),
  };
}

beforeEach(() => {
  page.answer({ getContributedMenus: async () => [] });
});

// A mixed group offers both actions, and a restarting container counts as one to stop. One-off
// containers count for neither: beside a running service, an exited one brings no Start.
test.each([
  [
    ['running', 'exited'],
    ['Start', 'Stop'],
  ],
  [['running', 'running'], ['Stop']],
  [['exited', 'created'], ['Start']],
  [
    ['restarting', 'exited'],
    ['Start', 'Stop'],
  ],
  [['running', 'exited once'], ['Stop']],
  [['exited once'], []],
])('a group whose containers are %s offers %s', async (states, expected) => {
  const { titles } = await show(...states);
  expect(titles()).toEqual(expected);
});

test.each([
  ['runs after all', { State: 'running' }],
  ['is made anew', { Id: 'new' }],
])('a failure marks the group until it %s', async (_, changes) => {
  // The list hands out these same objects on each load, so changing them here is what the next
  // reload finds.
  const listed = ['web', 'db'].map(Id =>
    sampleContainer({ Id, State: 'exited', Labels: composeLabels('shop') }),
  );
  page.answer({
    findSilentEngines: async () => [],
    listContainers: async () => listed,
    startContainersByLabel: () => Promise.reject(new Error('port is taken')),
  });
  await containersStore.reload();
  const { screen } = await show('exited');
  // `show` has put a container of its own into the store; this brings `web` and `db` back before
  // the group is started.
  await containersStore.reload();
  await screen.getByRole('button', { name: 'Start Compose' }).click();
  const mark = screen.getByRole('img', { name: 'Error' });
  await expect.element(mark).toBeVisible();
  // One of them has started before the other failed, without which it fails as well.
  for (const State of ['running', 'running', 'restarting', 'running']) {
    // Only `web` changes while `db` stays exited, so the group as a whole doesn't run yet and the
    // mark has to outlast each reload.
    Object.assign(listed[0] ?? {}, { State });
    await containersStore.reload();
    await expect.element(mark).toBeVisible();
  }
  // Now both change. Either the whole group runs, or both have another Id and are no longer the
  // containers that failed.
  for (const container of listed) Object.assign(container, changes);
  await containersStore.reload();
  await expect.element(mark).not.toBeInTheDocument();
});

test('while a whole group starts, only that shows; a failure marks the group until its next action', async () => {
  let fail = (_error: Error): void => {};
  // The promise stays open and hands its `reject` to the test, which can look at the row during
  // the start and then let it fail.
  const startContainersByLabel = vi.fn(
    () =>
      new Promise<void>((_resolve, reject) => {
        fail = reject;
      }),
  );
  page.answer({
    startContainersByLabel,
    getContributedMenus: async () => [{ command: 'sample.check', title: 'Check' }],
    executeCommand: async () => undefined,
  });
  const { screen, titles } = await show('exited', 'created', 'exited once');
  const start = screen.getByRole('button', { name: 'Start Compose' });
  await start.click();
  await expect.element(start).toHaveAttribute('aria-busy', 'true');
  expect(titles()).toEqual(['Start']);
  // The start covers the two services. The one-off container keeps its state, though it belongs to
  // the same group.
  expect(get(containersInfos).map(({ state }) => state)).toEqual(['STARTING', 'STARTING', 'EXITED']);
  // One call for the whole project, not one for each container.
  expect(startContainersByLabel).toHaveBeenCalledExactlyOnceWith(
    'docker.default',
    'com.docker.compose.project',
    'shop',
  );

  fail(new Error('port is taken'));
  await expect.element(start).toBeEnabled();
  // Each service gets back the state it had before, CREATED as well as EXITED. No container
  // carries the error, since it belongs to the group; the one-off has no value at all because the
  // action never touched it.
  expect(get(containersInfos).map(({ state, actionError }) => [state, actionError])).toEqual([
    ['EXITED', ''],
    ['CREATED', ''],
    ['EXITED', undefined],
  ]);
  const mark = screen.getByRole('img', { name: 'Error' });
  await expect.element(mark).toBeVisible();
  // An action on just one container of the group, here the second, is enough to take the mark
  // away.
  await containersStore.run(get(containersInfos).slice(1, 2), 'STARTING', async () => {});
  await expect.element(mark).not.toBeInTheDocument();

  // Fails a second time to bring the mark back, so that a contributed command from the menu can be
  // shown to clear it too.
  await start.click();
  fail(new Error('port is taken'));
  await expect.element(mark).toBeVisible();
  await screen.getByRole('button', { name: 'kebab menu' }).click();
  await screen.getByRole('button', { name: 'Check' }).click();
  await expect.element(mark).not.toBeInTheDocument();
});
