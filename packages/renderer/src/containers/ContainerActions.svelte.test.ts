/*
 * Renders the action buttons of a container in a real browser and checks which are offered, what
 * they ask of the bridge and how they report failure. The bridge is faked by page.answer, and a
 * test replaces just the functions whose outcome it cares about. A container reaches the component
 * in two ways: as a prop, and through the shared store containersInfos, in which actions note
 * their progress and errors. The prop doesn't follow the store by itself, so a test that needs the
 * new record on screen has to render again.
 */
import '../testing/fakePage.ts';
import type { ContainerInfo } from '@velkor-desktop/core-api/container-info';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import ContainerListActionsCell from '../containerList/ContainerListActionsCell.svelte';
import { page } from '../testing/fakePage.ts';
import { composeLabels, sampleContainer } from '../testing/sampleContainer.ts';
import ContainerActions from './ContainerActions.svelte';
import { ContainerUtils } from './ContainerUtils.ts';
import { containersInfos } from './containersInfos.ts';

const containerUtils = new ContainerUtils();
const pod = { id: 'p', name: 'p', status: 'Running', engineId: 'velkor.machine' };

beforeEach(() => {
  // Contributed menus are answered with none here, so that the lists of titles hold nothing but
  // the built-in actions. Tests that need more add it with their own call.
  page.answer({ getContributedMenus: async () => [] });
});

/**
 * Puts the container into the store before rendering, because actions write their outcome to the
 * record there. In the list form the entries sit behind the kebab button, which is opened first; a
 * details page shows its buttons at once.
 */
async function show(fields: Partial<ContainerInfo>, detailed: boolean) {
  const container = containerUtils.getContainerInfoUI(sampleContainer(fields));
  containersInfos.set([container]);
  const screen = await render(ContainerActions, { container, detailed, dropdownMenu: !detailed });
  if (!detailed) await screen.getByRole('button', { name: 'kebab menu' }).click();
  // A function rather than a value, so that a poll or a later check reads the buttons as they are
  // then.
  const titles = (): (string | null)[] =>
    screen
      .getByRole('button')
      .elements()
      .map(button => button.ariaLabel)
      .filter(title => title !== 'kebab menu');
  return { screen, titles };
}

test.each([
  [
    'a running container of a Docker engine',
    {},
    ['Stop', 'Delete', 'Open Logs', 'Open Browser', 'Open Terminal', 'Restart', 'Export'],
  ],
  [
    'a stopped one that stands alone on a Velkor engine',
    { State: 'exited', engineType: 'velkor' },
    ['Start', 'Delete', 'Open Logs', 'Generate Kube', 'Deploy to Kubernetes', 'Restart', 'Export'],
  ],
  [
    'a paused one of a project',
    { State: 'paused', engineType: 'velkor', Labels: composeLabels('shop') },
    ['Start', 'Delete', 'Open Logs', 'Restart', 'Export'],
  ],
  [
    'a stopping one of a pod',
    { State: 'stopping', engineType: 'velkor', pod },
    ['Stop', 'Delete', 'Open Logs', 'Restart', 'Export'],
  ],
  [
    'one that its engine starts again and again',
    { State: 'restarting' },
    ['Stop', 'Delete', 'Open Logs', 'Restart', 'Export'],
  ],
] as const)('a list offers for %s what can be done with it', async (_name, fields, expected) => {
  const { titles } = await show(fields, false);
  // The table shortens the labels: a title of one word gets the ending, so "Stop" stands for "Stop
  // Container", while "Open Logs" has a space and is taken as it is.
  await expect
    .poll(titles)
    .toEqual(expected.map(title => (title.includes(' ') ? title : `${title} Container`)));
});

test('an open menu keeps its entries when the container stops, and disables what is no longer possible', async () => {
  const { screen, titles } = await show({}, false);
  const entry = screen.getByRole('button', { name: 'Open Terminal' });
  await expect.element(entry).toBeVisible();
  // Leaves out the first two, Stop and Delete, because Stop gives way to Start when the container
  // exits. The others must stay the same, in the same order.
  const entries = titles().slice(2);
  await screen.rerender({
    container: containerUtils.getContainerInfoUI(sampleContainer({ State: 'exited' })),
  });
  await expect.element(entry).toHaveAttribute('aria-disabled', 'true');
  expect(titles().slice(2)).toEqual(entries);
});

test('a details page keeps its buttons in place, disabled where they lead nowhere', async () => {
  const { screen, titles } = await show({ State: 'exited' }, true);
  // Open Browser is in this list although the container has exited, whereas the menu of a list
  // leaves it out for a stopped container.
  expect(titles()).toEqual([
    'Start Container',
    'Delete Container',
    'Open Browser',
    'Restart Container',
    'Export Container',
  ]);
  await expect.element(screen.getByRole('button', { name: 'Open Browser' })).toBeDisabled();
});

test('a failed action is told on the container, until the next one', async () => {
  const startContainer = vi.fn(() => Promise.reject(new Error('port is taken')));
  page.answer({ startContainer });
  const exited = containerUtils.getContainerInfoUI(sampleContainer({ State: 'exited' }));
  containersInfos.set([exited]);
  const screen = await render(ContainerListActionsCell, { object: exited });
  // Hands each change of the store back to the cell, as the list would do. Subscribing also calls
  // this once right away, and an empty store is passed over.
  containersInfos.subscribe(([object]) => void (object && screen.rerender({ object })));

  const start = screen.getByRole('button', { name: 'Start Container' });
  await start.click();
  // The rejection must take the record back from its interim state to EXITED, besides leaving the
  // message.
  await expect
    .poll(() => get(containersInfos)[0])
    .toMatchObject({
      state: 'EXITED',
      actionInProgress: false,
      actionError: 'port is taken',
    });

  // Keeps the second start pending until the test calls finish, so that the busy state can be
  // observed. Until the bridge is called, finish does nothing.
  let finish = (): void => {};
  page.answer({
    startContainer: () =>
      new Promise(resolve => {
        finish = resolve;
      }),
  });
  await start.click();
  await expect.element(start).toHaveAttribute('aria-busy', 'true');
  // The message of the first attempt has to be gone as soon as the next one begins, not only when
  // it succeeds.
  expect(get(containersInfos)[0]).toMatchObject({ state: 'STARTING', actionError: '' });
  finish();
  await expect.element(start).toHaveAttribute('aria-busy', 'false');
});

test('who has started a container finds the focus on what stops it, which first lets hasty keys and clicks pass', async () => {
  const stopContainer = vi.fn(async () => {});
  page.answer({ startContainer: async () => {}, stopContainer });
  const { screen } = await show({ State: 'exited' }, true);
  const start = screen.getByRole('button', { name: 'Start Container' });
  start.element().focus();
  await userEvent.keyboard('{Enter}');
  expect(window.startContainer).toHaveBeenCalledOnce();
  // Stands in for the engine's news that the container runs, upon which Stop takes the place of
  // the focused Start button.
  await screen.rerender({ container: containerUtils.getContainerInfoUI(sampleContainer()) });
  const stop = screen.getByRole('button', { name: 'Stop Container' });
  await expect.element(stop).toHaveFocus();
  // Presses Enter and then the space bar, both of which activate a focused button.
  await userEvent.keyboard('{Enter} ');
  // Dispatched directly, so the click arrives at once instead of waiting until the button is ready
  // for it.
  stop.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(stopContainer).not.toHaveBeenCalled();
  // Clicks anew on each round until one gets through, which shows that the button ignores input
  // only for a while. Polling ends with the first call that is counted.
  await expect
    .poll(() => {
      stop.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
      return stopContainer.mock.calls;
    })
    .toHaveLength(1);
});

test.each([
  ['Delete', 1],
  ['Cancel', 0],
])('asked whether to delete, %s is obeyed', async (response, count) => {
  const deleteContainer = vi.fn(async () => {});
  page.answer({ deleteContainer, showMessageBox: async () => ({ response }) });
  const { screen } = await show({}, true);
  await screen.getByRole('button', { name: 'Delete Container' }).click();
  await expect.poll(() => deleteContainer.mock.calls).toHaveLength(count);
});

test('the question before a deletion tells a container from its namesake in another project', async () => {
  // Resolves without a response, so no button counts as chosen; what matters here is the text of
  // the question.
  page.answer({ showMessageBox: async () => ({}) });
  const [shop, blog] = ['shop', 'blog'].map((project, index) =>
    containerUtils.getContainerInfoUI(
      sampleContainer({ Id: `${index}`, Names: [`/${project}-api-1`], Labels: composeLabels(project) }),
    ),
  );
  // Satisfies the type checker, for which destructured elements may be undefined; two projects
  // always give two records.
  if (!shop || !blog) return;
  const screen = await render(ContainerActions, { container: blog, detailed: true });
  // With blog alone in the store the short name is clear enough. Once shop has an api-1 too, the
  // question must name the project.
  for (const [present, name] of [
    [[blog], 'api-1'],
    [[shop, blog], 'blog-api-1'],
  ] as const) {
    containersInfos.set([...present]);
    await screen.getByRole('button', { name: 'Delete Container' }).click();
    await vi.waitFor(() =>
      expect(window.showMessageBox).toHaveBeenLastCalledWith(
        expect.objectContaining({ message: `Are you sure you want to delete container ${name}?` }),
      ),
    );
  }
});

test('extensions add actions for the containers that they choose', async () => {
  page.answer({
    // The first condition fits the sample container's image, the second fails because its engine
    // isn't a Velkor one.
    getContributedMenus: async () => [
      { command: 'sample.push', title: 'Push', when: 'containerImageName == nginx' },
      { command: 'sample.none', title: 'None', when: 'containerItem:engineType == velkor' },
    ],
    executeCommand: () => Promise.reject(new Error('boom')),
  });
  const { screen } = await show({}, true);
  await screen.getByRole('button', { name: 'Push' }).click();
  // The title of the menu entry, not its command id, is put before the error.
  await expect.poll(() => get(containersInfos)[0]?.actionError).toBe('Error while executing Push: boom');
  expect(screen.getByRole('button', { name: 'None' }).elements()).toHaveLength(0);
  page.answer({ executeCommand: async () => undefined });
  await screen.getByRole('button', { name: 'Push' }).click();
  await expect.poll(() => get(containersInfos)[0]?.actionError).toBe('');
});
