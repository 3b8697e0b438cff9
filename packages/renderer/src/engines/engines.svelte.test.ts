/*
 * Checks how engines are named, filtered and pruned across the lists. The names depend on which
 * connections are in the providerInfos store, so most tests fill it first and some change it
 * midway to see what follows. The prune tests instead hand the engines to the button and replace
 * the window functions, then read from the recorded calls what was asked and what was pruned.
 */
import '../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import EngineNameCell from './EngineNameCell.svelte';
import EnvironmentFilterDropdown from './EnvironmentFilterDropdown.svelte';
import { environmentColumn } from './environmentColumn.ts';
import { listEngines } from './listEngines.ts';
import { nameWithEngine } from './nameWithEngine.ts';
import PruneButton from './PruneButton.svelte';

const docker = containerConnectionInfo({ displayName: 'My Docker' });
const machine = (name: string) =>
  containerConnectionInfo({ name, displayName: `Machine ${name}`, type: 'velkor' });
/**
 * One provider with a connection per name. The engine ids used below are made of the provider's
 * id, a dot and the connection's name, such as "velkor.b".
 */
const velkor = (...names: string[]) =>
  providerInfo({ id: 'velkor', containerConnections: names.map(machine) });

test('engines are called by their type, unless several have it', async () => {
  providerInfos.set([providerInfo({ containerConnections: [docker] }), velkor('b', 'b.local')]);
  // The only engine of its type goes by that type, though it is displayed as "My Docker". Of the
  // two others, "b.local" has a dot in its name and must not be taken for "b". An id that no
  // connection has is shown as it is.
  for (const [engineId, name] of [
    ['docker.default', 'docker'],
    ['velkor.b.local', 'Machine b.local'],
    ['gone.default', 'gone.default'],
  ] as const) {
    const screen = await render(EngineNameCell, { object: { engineId } });
    await expect.element(screen.getByText(name)).toBeVisible();
  }
});

test('the filter offers the running engines, and lets go of one that stops', async () => {
  providerInfos.set([providerInfo({ containerConnections: [docker] }), velkor('a', 'b')]);
  // The state with the getter and setter below stands for a two-way binding: the dropdown writes
  // its choice here, and the test reads it.
  const selection: { selectedEnvironment: string } = $state({ selectedEnvironment: '' });
  const screen = await render(EnvironmentFilterDropdown, {
    get selectedEnvironment() {
      return selection.selectedEnvironment;
    },
    set selectedEnvironment(value) {
      selection.selectedEnvironment = value;
    },
  });
  const trigger = screen.getByRole('group', { name: 'Environment' }).getByRole('button').first();
  await trigger.click();
  for (const name of ['All', 'Docker', 'Machine a']) {
    await expect.element(screen.getByRole('button', { name, exact: true })).toBeVisible();
  }
  await screen.getByRole('button', { name: 'Machine b' }).click();
  expect(selection.selectedEnvironment).toBe('velkor.b');

  // Stops the chosen engine. The dropdown itself has to clear the selection, or the list would
  // stay filtered by an engine that can't be chosen any more.
  providerInfos.set([providerInfo({ containerConnections: [docker] }), velkor('a')]);
  await expect.poll(() => selection.selectedEnvironment).toBe('');
});

test('an object is told from those of the same name on other engines', () => {
  // Taken once and read under both stores, so its givesWay has to follow the store and not the
  // moment the column was made.
  const { info } = environmentColumn();
  providerInfos.set([providerInfo({ containerConnections: [docker] })]);
  expect(nameWithEngine('web', 'docker.default')).toBe('web');
  expect(info.givesWay).toBeGreaterThan(0);
  providerInfos.set([providerInfo({ containerConnections: [docker] }), velkor('a', 'b')]);
  expect(nameWithEngine('web', 'docker.default')).toBe('web on Docker');
  expect(nameWithEngine('web', 'velkor.b')).toBe('web on Machine b');
  expect(info.givesWay).toBe(0);
});

test('images are pruned engine by engine, of those that were asked about; a failure is told at the end', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const events: string[] = [];
  page.answer({
    showMessageBox: async () => {
      // Another engine appears while the question is open. It must not be pruned, as the user was
      // not asked about it, so "c" is missing from the events below. The engines and the screen
      // are declared further down, which works because this runs only after the click.
      await screen.rerender({ engines: [...engines, { name: 'Started meanwhile', id: 'c' }] });
      return { response: 'All untagged images' };
    },
    pruneImages: async (engineId, all) => {
      events.push(`${engineId} ${all}`);
      // Gives way in the middle of pruning. If the engines were pruned at the same time, "b false"
      // would come before the first "end".
      await Promise.resolve();
      events.push('end');
      throw new Error('refused');
    },
  });
  const engines = [
    { name: 'Docker', id: 'a', type: 'docker' },
    { name: 'Velkor', id: 'b', type: 'velkor' },
  ] as const;
  const reload = async () => void events.push('reload');
  const screen = await render(PruneButton, { type: 'images', engines, reload });
  await screen.getByRole('button', { name: 'Prune' }).click();
  // The false stands for the answer "All untagged images". The refusal of the first engine doesn't
  // stop the second, and the list is reloaded once, after both.
  await expect.poll(() => events).toEqual(['a false', 'end', 'b false', 'end', 'reload']);
  expect(vi.mocked(window.showMessageBox).mock.calls[0]?.[0]).toEqual({
    title: 'Prune Images?',
    type: 'danger',
    message:
      'This action will prune images from all container engines. On Docker engines, "All unused images" also clears the cache of builds, with the downloads that "--mount=type=cache" keeps.',
    buttons: ['Cancel', 'All unused images', 'All untagged images'],
  });
  // The second box is the report: one message for all failures, each with the name of its engine.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[1]?.[0].message)
    .toBe('Error while pruning images. Docker: refused; Velkor: refused');
  errors.mockRestore();
});

test('without a yes nothing is pruned', async () => {
  const pruneContainers = vi.fn();
  page.answer({ pruneContainers, showMessageBox: async () => ({ response: 'Cancel' }) });
  const engines = [{ name: 'Docker', id: 'a' }];
  const screen = await render(PruneButton, { type: 'containers', engines, reload: async () => {} });
  await screen.getByRole('button', { name: 'Prune' }).click();
  // With a single engine the question names it. Waiting for this message makes sure the user was
  // asked before the missing call is checked.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[0]?.[0].message)
    .toBe('This action will prune all unused containers from the Docker engine.');
  expect(pruneContainers).not.toHaveBeenCalled();
});

test('the question says from which engines things go: those of the rows shown, told apart by their connections', async () => {
  // Two connections of one provider, which the provider's name alone couldn't tell apart.
  const context = (name: string) => containerConnectionInfo({ name, displayName: `Docker (${name})` });
  const providers = [
    providerInfo({ containerConnections: [context('a'), context('b')] }),
    providerInfo({ id: 'velkor', name: 'Velkor', containerConnections: [machine('c')] }),
  ];
  const rows = [
    { engineId: 'docker.b', engineName: 'Docker' },
    { engineId: 'docker.b', engineName: 'Docker' },
    { engineId: 'velkor.c', engineName: 'Velkor' },
  ];
  // The two rows of "docker.b" give one engine, and "docker.a" has no row and is left out. The
  // name is the connection's where the provider has several, so "Docker" becomes "Docker (b)",
  // while the single Velkor connection keeps the name from its row.
  const engines = listEngines(rows, providers);
  expect(engines).toEqual([
    { id: 'docker.b', name: 'Docker (b)', type: 'docker' },
    { id: 'velkor.c', name: 'Velkor', type: 'velkor' },
  ]);
  page.answer({
    showMessageBox: async () => ({ response: 'Prune' }),
    pruneVolumes: async () => ({ VolumesDeleted: [], SpaceReclaimed: 0 }),
  });
  const reload = async () => {};
  // With isEverywhere false the question lists the engines by name; the images test above leaves
  // it out and reads "all container engines".
  const screen = await render(PruneButton, { type: 'volumes', engines, reload, isEverywhere: false });
  await screen.getByRole('button', { name: 'Prune' }).click();
  await expect.poll(() => vi.mocked(window.pruneVolumes).mock.calls).toEqual([['docker.b'], ['velkor.c']]);
  expect(vi.mocked(window.showMessageBox).mock.calls[0]?.[0].message).toBe(
    'This action will prune all unused volumes from the Docker (b) and Velkor engines.',
  );
});
