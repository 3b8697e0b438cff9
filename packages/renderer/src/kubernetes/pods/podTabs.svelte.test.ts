/*
 * Tests the tabs for the logs and the terminal of a pod, with the calls to the bridge faked. A
 * test answers the calls that it is about, renders a tab with a pod made from names and statuses,
 * and then passes in a changed pod by rerender, as an update from the cluster would. What a tab
 * did is judged by the recorded calls and by the text that can be seen.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { FakeCluster } from '../../testing/fakeCluster.ts';
import { page } from '../../testing/fakePage.ts';
import KubePodLogsTab from './KubePodLogsTab.svelte';
import KubePodTerminalTab from './KubePodTerminalTab.svelte';
import type { PodUI } from './KubePodUtils.ts';

const scope = { contextName: 'kind', namespace: 'shop' };

/**
 * Takes statuses by container name, such as { web: 'running' }; the name serves as the Id as well.
 */
const pod = (containers: Record<string, string>, helpers: Record<string, string> = {}): PodUI => {
  const list = (statuses: Record<string, string>) =>
    Object.entries(statuses).map(([Names, Status]) => ({ Id: Names, Names, Status }));
  const row = { kind: 'Pod', uid: '1', name: 'web', namespace: 'shop', status: 'RUNNING', scope };
  return { ...row, containers: list(containers), helpers: list(helpers) };
};

// Answers that several tests share; a test adds its own with a further page.answer.
beforeEach(() => {
  page.answer({
    getConfigurationValue: async () => undefined,
    getCancellableTokenSource: async () => 1,
    cancelToken: async () => {},
    kubernetesExecResize: async () => {},
    kubernetesExecDetach: async () => {},
    kubernetesReadPastPodLog: async () => '',
  });
});

// Takes the container "setup" through three states: while it waits its log can't be read, once it
// runs the log is asked for again, and when it has ended the open log has to stay.
test('the log of a container that starts later joins the others', async () => {
  const write = new Map<string, (text: string) => void>();
  let hasStarted = false;
  page.answer({
    kubernetesReadPodLog: async (_pod, container, _scope, callback) => {
      if (container === 'setup' && !hasStarted) throw new Error('waiting to start');
      // Keeps the callback, so that the test decides when a container writes something.
      write.set(container, text => callback('data', text));
    },
  });
  const screen = await render(KubePodLogsTab, { pod: pod({ web: 'running', setup: 'waiting' }) });
  const asked = () => vi.mocked(window.kubernetesReadPodLog).mock.calls.map(([, container]) => container);
  // The failed attempt counts here, too, since the call is recorded before it is rejected.
  await expect.poll(asked).toEqual(['web', 'setup']);
  hasStarted = true;
  await screen.rerender({ pod: pod({ web: 'running', setup: 'running' }) });
  await expect.poll(() => write.has('setup')).toBe(true);
  // The stream of "setup" is still open, so what it writes after the container has ended must show
  // up.
  await screen.rerender({ pod: pod({ web: 'waiting', setup: 'terminated' }) });
  write.get('setup')?.('done\n');
  await expect.element(screen.getByText('setup', { exact: true })).toBeVisible();
  await expect.element(screen.getByText('| done', { exact: false })).toBeVisible();
  // Once for "web" and twice for "setup": the last change of the pod has caused no further
  // reading.
  expect(asked()).toEqual(['web', 'setup', 'setup']);
  // The third argument is the scope of the pod's own row.
  expect(vi.mocked(window.kubernetesReadPodLog).mock.lastCall?.[2]).toEqual(scope);
});

test('a container that somebody adds clears no log that is being read', async () => {
  const write = new Map<string, (text: string) => void>();
  page.answer({
    kubernetesReadPodLog: async (_pod, container, _scope, callback) => {
      write.set(container, text => callback('data', text));
    },
  });
  const screen = await render(KubePodLogsTab, { pod: pod({ web: 'running' }, { setup: 'terminated' }) });
  await expect.poll(() => [...write.keys()]).toEqual(['web', 'setup']);
  write.get('setup')?.('migrated\n');
  await expect.element(screen.getByText('| migrated', { exact: false })).toBeVisible();
  // The debugger joins while the two other logs are being read.
  const helpers = { setup: 'terminated', debugger: 'running' };
  await screen.rerender({ pod: pod({ web: 'running' }, helpers) });
  write.get('web')?.('started\n');
  await expect.element(screen.getByText('| started', { exact: false })).toBeVisible();
  await expect.element(screen.getByText('| migrated', { exact: false })).toBeVisible();
  // Still the two calls from the start: the new helper neither restarts the open logs nor gets its
  // own read while the tab stays mounted.
  expect(window.kubernetesReadPodLog).toHaveBeenCalledTimes(2);
  // The next time, its log is there, too.
  await screen.unmount();
  await render(KubePodLogsTab, { pod: pod({ web: 'running' }, helpers) });
  await expect.poll(() => write.has('debugger')).toBe(true);
});

test('a log that the lost cluster has not sent is read once the cluster is back', async () => {
  // Out of reach from the start, so the first attempt at the log fails and the tab shows why.
  const cluster = new FakeCluster(scope, { reachable: false });
  page.answer({ kubernetesReadPodLog: () => Promise.reject(new Error('out of reach')) });
  const screen = await render(KubePodLogsTab, { pod: pod({ web: 'running' }) });
  await expect
    .element(screen.getByText('Unable to read the log: out of reach', { exact: false }))
    .toBeVisible();
  page.answer({
    kubernetesReadPodLog: async (_pod, _container, _scope, callback) => callback('data', 'back\n'),
  });
  // The answer was replaced before this, so that the read which the recovery sets off can succeed.
  cluster.health = {};
  cluster.refresh();
  await expect.element(screen.getByText('| back', { exact: false })).toBeVisible();
});

test('the terminal follows the chosen container, and waits until it runs', async () => {
  // Numbers the shells in the order of their opening; the first one gets 1, which the check of the
  // detached shell relies on.
  let count = 0;
  page.answer({ kubernetesExec: async () => ++count });
  // Only pod, container and scope are compared; the arguments after them are callbacks.
  const opened = () => vi.mocked(window.kubernetesExec).mock.calls.map(args => args.slice(0, 3));
  const screen = await render(KubePodTerminalTab, { pod: pod({}) });
  await expect.element(screen.getByText('Container is not running')).toBeVisible();
  // Of the two containers the running one is opened without a click.
  await screen.rerender({ pod: pod({ web: 'running', db: 'waiting' }) });
  await expect.poll(opened).toEqual([['web', 'web', scope]]);
  // The button with the name of the current container opens the choice, from which the next line
  // picks the other.
  await screen.getByRole('button', { name: /web/ }).click();
  await screen.getByRole('button', { name: 'db' }).click();
  await expect.element(screen.getByText('Container is not running')).toBeVisible();
  // Leaving "web" detaches its shell, although "db" is not running yet and has no shell to take
  // its place.
  await expect.poll(() => vi.mocked(window.kubernetesExecDetach).mock.calls).toEqual([[1]]);
  // Now that "db" runs, its shell opens by itself, and "web" is not opened a second time.
  await screen.rerender({ pod: pod({ web: 'running', db: 'running' }) });
  await expect.poll(opened).toEqual([
    ['web', 'web', scope],
    ['web', 'db', scope],
  ]);
  await expect.element(screen.getByText('Connected to:')).toBeVisible();
});

test('the terminal offers what runs beside the containers, and stays with that when it ends', async () => {
  page.answer({ kubernetesExec: async () => 1 });
  // Only the helper that still runs is offered; "done" had ended before the tab was shown.
  const helpers = { setup: 'running', done: 'terminated' };
  const screen = await render(KubePodTerminalTab, { pod: pod({ web: 'waiting' }, helpers) });
  await screen.getByRole('button', { name: /web/ }).click();
  expect(screen.getByRole('button', { name: 'done' }).elements()).toEqual([]);
  await screen.getByRole('button', { name: 'setup' }).click();
  await expect.element(screen.getByText('Connected to:')).toBeVisible();
  // The chosen helper ends just as "web" starts, which would be the occasion to switch to it.
  await screen.rerender({ pod: pod({ web: 'running' }, { setup: 'terminated', done: 'terminated' }) });
  await expect.element(screen.getByText('Container is not running')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: /setup/ })).toBeVisible();
  // A single call for "setup" proves that the terminal has not moved on to "web".
  expect(vi.mocked(window.kubernetesExec).mock.calls.map(([, container]) => container)).toEqual(['setup']);
});
