import '../testing/fakePage.ts';
import '../page.css';
import type { StatusBarEntry } from '@velkor-desktop/core-api/status-bar-entry';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { providerInfos } from '../stores/providerInfos.ts';
import { tasksInfo } from '../tasks/tasksInfo.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import { sampleTask } from '../testing/sampleTask.ts';
import BottomStatusBar from './BottomStatusBar.svelte';
import { statusBarItems } from './statusBarItems.ts';
import { statusBarPinned } from './statusBarPinned.ts';

const show = (alignLeft: boolean, priority: number, entry: Partial<StatusBarEntry> & { text: string }) => ({
  alignLeft,
  priority,
  entry: { enabled: true, ...entry },
});

beforeEach(() => {
  statusBarItems.set([]);
  tasksInfo.set([]);
  statusBarPinned.set([]);
  page.answer({ isExperimentalConfigurationEnabled: async () => true });
});

test('the lower its priority, the nearer an entry is to its edge of the bar', async () => {
  const entries = [2, -1, 0, 0].map((priority, index) => ({ priority, text: `${priority}/${index}` }));
  statusBarItems.set(
    [true, false].flatMap(alignLeft =>
      entries.map(({ priority, text }) => show(alignLeft, priority, { text: `${alignLeft} ${text}` })),
    ),
  );
  const screen = await render(BottomStatusBar);
  const buttons = screen.getByRole('contentinfo', { name: 'Status Bar' }).getByRole('button');
  const fromTheLeft = buttons
    .elements()
    .sort((first, second) => first.getBoundingClientRect().left - second.getBoundingClientRect().left)
    .map(({ textContent }) => textContent.trim());
  expect(fromTheLeft).toEqual([
    ...['true -1/1', 'true 0/2', 'true 0/3', 'true 2/0'],
    ...['false 2/0', 'false 0/3', 'false 0/2', 'false -1/1'],
  ]);
});

test('an entry runs its command while it is enabled, and tells of a failure', async () => {
  const executeStatusBarEntryCommand = vi.fn(async () => {
    throw new Error('Unknown command: a');
  });
  const showMessageBox = vi.fn(async () => ({}));
  page.answer({ executeStatusBarEntryCommand, showMessageBox });
  const commandArgs = [undefined, { kept: 1, dropped: undefined }];
  statusBarItems.set([
    show(true, 0, { text: 'a', command: 'a', commandArgs }),
    show(true, 1, { text: 'b', command: 'b', enabled: false }),
    show(true, 2, { text: 'c' }),
  ]);
  const screen = await render(BottomStatusBar);
  // By force, since the test's own mouse presses nothing that is disabled.
  for (const name of ['a', 'b', 'c']) {
    await screen.getByRole('button', { name, exact: true }).click({ force: true });
  }
  expect(executeStatusBarEntryCommand.mock.calls).toEqual([['a', [null, { kept: 1 }]]]);
  const failure = { type: 'error', title: 'a', message: 'Unknown command: a' };
  await expect.poll(() => showMessageBox.mock.calls).toEqual([[expect.objectContaining(failure)]]);
});

test('one running task shows its progress and can be cancelled; several show how many they are', async () => {
  const cancelToken = vi.fn(async () => {});
  page.answer({ cancelToken });
  const pull = sampleTask({ progress: 40, cancellable: true, cancellationTokenSourceId: 7 });
  tasksInfo.set([pull, sampleTask({ id: 'task-2', status: 'success' })]);
  const screen = await render(BottomStatusBar);
  const badge = screen.getByRole('button', { name: 'Toggle Task Manager' });
  await expect.element(badge).toHaveTextContent('Pulling redis 40%');
  const cancel = screen.getByRole('button', { name: 'Cancel task Pulling redis' });
  await cancel.click();
  expect(cancelToken).toHaveBeenCalledExactlyOnceWith(7);

  tasksInfo.set([pull, sampleTask({ id: 'task-2' })]);
  await expect.element(badge).toHaveTextContent('2 tasks running');
  await expect.element(cancel).not.toBeInTheDocument();
  tasksInfo.set([]);
  await expect.element(badge).not.toBeInTheDocument();
});

test('pinned providers come and go with their setting, and tell how their first connections are', async () => {
  const connections = [
    containerConnectionInfo({ name: 'work', status: 'stopped' }),
    containerConnectionInfo({ name: 'home', status: 'starting' }),
  ];
  providerInfos.set([
    providerInfo({ containerConnections: connections }),
    providerInfo({ id: 'velkor', internalId: '1', name: 'Velkor' }),
  ]);
  statusBarPinned.set([
    { value: 'docker', label: 'Docker', pinned: true },
    { value: 'velkor', label: 'Velkor', pinned: false },
    { value: 'gone', label: 'Gone', pinned: true },
  ]);
  const screen = await render(BottomStatusBar);
  const names = (): (string | null)[] =>
    screen
      .getByRole('button')
      .elements()
      .map(({ ariaLabel }) => ariaLabel);
  await expect.poll(names).toEqual(['Pin', 'Docker']);
  await screen.getByRole('button', { name: 'Docker' }).hover();
  await expect.element(screen.getByRole('tooltip')).toHaveTextContent('Off : workStarting : home');

  const key = 'statusbarProviders.showProviders';
  page.send('onDidChangeConfiguration', { key, value: false, scope: 'DEFAULT' });
  await expect.poll(names).toEqual([]);
  page.send('onDidChangeConfiguration', { key, value: {}, scope: 'DEFAULT' });
  await expect.poll(names).toEqual(['Pin', 'Docker']);
});
