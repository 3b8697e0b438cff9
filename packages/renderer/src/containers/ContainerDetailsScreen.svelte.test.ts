/*
 * Opens the container pages through the real route table and checks tabs, logs, terminals,
 * statistics and the closing of the page. Data comes in two ways: publish replaces the list in
 * containersInfos, as news from the engine would, while page.answer sets what the faked bridge
 * returns when the screen asks. Callbacks that the screen passes to the bridge are kept by the
 * tests, which then play the engine by calling them. Streams are told apart by ids that count from
 * 1, so the ids in detach and cancel calls show which stream was ended.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { ContainerLogsOptions } from '@velkor-desktop/core-api/bridge/containers';
import type {
  ContainerInfo,
  ContainerInspectInfo,
  ContainerStatsInfo,
} from '@velkor-desktop/core-api/container-info';
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-svelte';
import { lastPage } from '../navigation/pageTrail.ts';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import RouteTableFrame from '../testing/RouteTableFrame.svelte';
import { composeLabels, sampleContainer } from '../testing/sampleContainer.ts';
// Loaded by its route only, which on a busy machine takes longer than the first test waits.
import './ContainerDetailsScreen.svelte';
import { ContainerUtils } from './ContainerUtils.ts';
import { containersInfos } from './containersInfos.ts';

const containerUtils = new ContainerUtils();

/** The log streams in the order in which they were asked for; the token ids count alike. */
let logs: ContainerLogsOptions[];
let tokens: number;

/**
 * Replaces the whole list, so a call without arguments means that the engine has no containers
 * left.
 */
function publish(...containers: ContainerInfo[]): void {
  containersInfos.set(containers.map(container => containerUtils.getContainerInfoUI(container)));
}

/**
 * The container must be in the store before its address is opened. Without a tab the address ends
 * in a slash, which leaves the choice of the tab to the screen.
 */
async function show(container: ContainerInfo, tab = '') {
  publish(container);
  router.goto(`/containers/${container.Id}/${tab}`);
  const screen = await render(RouteTableFrame);
  // Gives undefined while there is no terminal. The rows are joined without line breaks, so lines
  // "one" and "two" read as "onetwo".
  return { screen, text: () => screen.container.querySelector('.xterm-rows')?.textContent?.trim() };
}

const STARTED_AT = '2026-01-02T03:04:05.678Z';

/** Only what the screen reads of the engine's long record, as it comes over the bridge. */
const inspectInfo = (Tty: boolean): ContainerInspectInfo =>
  JSON.parse(JSON.stringify({ Config: { Tty, OpenStdin: Tty }, State: { StartedAt: STARTED_AT } }));

beforeEach(() => {
  logs = [];
  tokens = 0;
  page.answer({
    getContributedMenus: async () => [],
    getConfigurationValue: async () => undefined,
    getContainerInspect: async () => inspectInfo(false),
    getContainerStats: async () => 1,
    stopContainerStats: async () => {},
    // Counts up before it returns, so the first token is 1 and belongs to logs[0], the second is 2
    // and belongs to logs[1].
    getCancellableTokenSource: async () => ++tokens,
    cancelToken: async () => {},
    // Keeps the options, whose callback lets a test send log data whenever it likes; nothing
    // arrives by itself.
    logsContainer: async options => void logs.push(options),
    attachContainer: async () => 1,
    attachContainerDetach: async () => {},
    telemetryPage: async () => {},
  });
});

// Before the next test, which would hear of what the screen ends.
afterEach(cleanup);

test.each([
  [false, 'logs'],
  [true, 'tty'],
])('without a tab in the address, with an interactive terminal %s it opens the tab %s', async (tty, tab) => {
  // Replaces the default answer before the page opens, because the screen picks the tab by what
  // the inspection says about the terminal.
  page.answer({ getContainerInspect: async () => inspectInfo(tty) });
  const container = sampleContainer();
  const { screen } = await show(container);
  await expect.poll(() => get(router).path).toBe(`/containers/${container.Id}/${tab}`);
  expect(screen.getByRole('link', { name: 'TTY' }).elements()).toHaveLength(tty ? 1 : 0);
});

test('the inspect tab shows what the engine knows now', async () => {
  const container = sampleContainer();
  const answerWith = (Name: string): void =>
    page.answer({ getContainerInspect: async () => ({ ...inspectInfo(false), Name }) });
  answerWith('/before');
  const { screen } = await show(container, 'inspect');
  await expect.element(screen.getByText('"/before"')).toBeVisible();
  answerWith('/after');
  // The changed record is what makes the open tab inspect again; the new answer alone wouldn't
  // reach it.
  publish({ ...container, Names: ['/after'] });
  await expect.element(screen.getByText('"/after"')).toBeVisible();
});

test('only a container that runs something of its own has a terminal; only one of the Velkor engine alone, YAML', async () => {
  // An infra container on a Velkor engine that belongs to no group: it loses the Terminal tab and
  // gains Kube.
  const container = sampleContainer({ engineType: 'velkor', IsInfra: true });
  const { screen } = await show(container, 'summary');
  await expect.element(screen.getByText(/This is an infra container/)).toBeVisible();
  const tabs = (): (string | undefined)[] =>
    screen
      .getByRole('region', { name: 'Tabs' })
      .getByRole('link')
      .elements()
      .map(({ textContent }) => textContent?.trim());
  await expect.poll(tabs).toEqual(['Summary', 'Logs', 'Inspect', 'Kube']);

  // The addresses of the others lead there nevertheless.
  page.answer({ generateVelkorKube: async () => 'kind: Pod' });
  // The reverse case, a container of a project on the sample's own engine. It has a Terminal tab
  // even though it has exited, but no Kube tab.
  const other = sampleContainer({ Labels: composeLabels('shop'), State: 'exited' });
  publish(other);
  router.goto(`/containers/${other.Id}/kube`);
  await expect.poll(tabs).toEqual(['Summary', 'Logs', 'Inspect', 'Terminal']);
  await expect.element(screen.getByText('kind: Pod')).toBeVisible();
  router.goto(`/containers/${other.Id}/tty`);
  await expect.element(screen.getByText('No TTY').last()).toBeVisible();
});

test('opens published ports, but none that no browser can reach', async () => {
  const ports = [
    { PrivatePort: 80, PublicPort: 8080, Type: 'tcp' },
    { PrivatePort: 53, PublicPort: 5353, Type: 'udp' },
  ];
  const { screen } = await show(sampleContainer({ Ports: ports }), 'summary');
  // Left on a port by tests of other files, it would show a tip in the cell.
  await userEvent.hover(document.documentElement, { position: { x: 0, y: 0 }, force: true });
  // The cell shows 5353 before 8080, although the record has them the other way round. The UDP
  // port is listed like the other but gets no link.
  await expect.element(screen.getByRole('cell', { name: '5353, 8080' })).toBeVisible();
  await expect.element(screen.getByRole('link', { name: '8080' })).toBeVisible();
  expect(screen.getByRole('link', { name: '5353' }).elements()).toHaveLength(0);
});

test('tells the exact start, where the list only knows how many hours ago it was', async () => {
  // The list's time differs from STARTED_AT by almost an hour, so the expected text can only come
  // from the inspection.
  const { screen } = await show(sampleContainer({ StartedAt: '2026-01-02T03:59:59Z' }), 'summary');
  // Formatted with the browser's own locale and time zone, so the test holds wherever it runs.
  const expected = new Date(STARTED_AT).toLocaleString(undefined, { dateStyle: 'long', timeStyle: 'medium' });
  await expect.element(screen.getByText(expected)).toBeVisible();
});

test('names the project of a container and, where several run, the engine of both', async () => {
  const [docker, other] = ['default', 'other'].map(name =>
    containerConnectionInfo({ name, displayName: name }),
  );
  if (!docker || !other) return;
  providerInfos.set([providerInfo({ containerConnections: [docker] })]);
  const container = sampleContainer({ Names: ['/shop-db-1'], Labels: composeLabels('shop') });
  const { screen } = await show(container, 'summary');
  // Without exact the text would also match "in shop on default" and couldn't prove that the
  // engine is left out.
  await expect.element(screen.getByText('in shop', { exact: true })).toBeVisible();
  // A second running engine makes the name ambiguous, so from here on the engine is named as well.
  providerInfos.set([providerInfo({ containerConnections: [docker, other] })]);
  await expect.element(screen.getByText('in shop on default')).toBeVisible();
  router.goto('/compose/details/shop/docker.default/summary');
  await expect.element(screen.getByText('on default', { exact: true })).toBeVisible();
});

test('says that no engine runs, when nothing is known of its container yet', async () => {
  providerInfos.set([]);
  // Opened without show, which would publish a container first.
  router.goto('/containers/1/summary');
  const screen = await render(RouteTableFrame);
  await expect.element(screen.getByText('The container engine is not running')).toBeVisible();
  // The page that is already open must pick up the container once the list brings it, without
  // another navigation.
  publish(sampleContainer({ Id: '1', Names: ['/back'] }));
  await expect.element(screen.getByRole('heading', { name: 'back' })).toBeVisible();
});

test('closes itself when its container is gone, not when only its engine is', async () => {
  const { screen } = await show(sampleContainer({ Names: ['/gone'] }), 'summary');
  const heading = screen.getByRole('heading', { name: 'gone' });
  await expect.element(heading).toBeVisible();
  // Noted while the page is open, since this is where it must lead when it closes itself.
  const { path } = get(lastPage);
  const shownPath = get(router).path;
  // Sets the status both in the bridge's answer and in the store, because the screen compares what
  // the page knows with what it is told on asking.
  const docker = (status: 'started' | 'stopped') => {
    const infos = [providerInfo({ containerConnections: [containerConnectionInfo({ status })] })];
    page.answer({ getProviderInfos: async () => infos });
    providerInfos.set(infos);
  };

  // Neither a stopped engine knows what it has, nor one that doesn't answer yet.
  docker('stopped');
  // An empty list from a stopped engine is no proof that the container is gone, so the page stays,
  // but without its actions.
  publish();
  await expect.element(screen.getByText('(engine not running)')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Delete Container' })).not.toBeInTheDocument();
  // Names the engine as one that hasn't answered, which makes its empty list as inconclusive as
  // that of a stopped one.
  const findSilentEngines = vi.fn(async () => [{ engineId: 'docker.default', name: 'Docker' }]);
  page.answer({ listContainers: async () => [], findSilentEngines });
  docker('started');
  await expect.poll(() => findSilentEngines.mock.calls).toEqual([['containers']]);
  await expect.element(heading).toBeVisible();
  expect(get(router).path).toBe(shownPath);

  // The page may hear late that an engine has stopped, which then is no silent one.
  const getProviderInfos = vi.fn(async () => [providerInfo({ containerConnections: [] })]);
  page.answer({ findSilentEngines: async () => [], getProviderInfos });
  // The same records in a new array: it sets off another check without changing what the store
  // says.
  providerInfos.update(infos => [...infos]);
  await expect.poll(() => getProviderInfos).toHaveBeenCalled();
  // Lets the callbacks of promises that are already settled run first; otherwise the next check
  // would pass before the page had a chance to close.
  await new Promise(resolve => setTimeout(resolve));
  expect(get(router).path).toBe(shownPath);

  // The empty list, to which it leads, asks on.
  docker('started');
  await expect.poll(() => get(router).path).toBe(path);
});

test('closes itself also where its engine is always late, once that has listed what it has', async () => {
  const infos = [providerInfo({ containerConnections: [containerConnectionInfo()] })];
  providerInfos.set(infos);
  const { screen } = await show(sampleContainer({ Names: ['/gone'] }), 'summary');
  await expect.element(screen.getByRole('heading', { name: 'gone' })).toBeVisible();
  const { path } = get(lastPage);
  page.answer({
    listContainers: async () => [],
    // Differs from the silent engine of the test before by the time in listed: the engine is late,
    // but has delivered a list since the container went missing, and that is enough to close.
    findSilentEngines: async () => [{ engineId: 'docker.default', name: 'Docker', listed: Date.now() }],
    getProviderInfos: async () => infos,
  });
  publish();
  await expect.poll(() => get(router).path).toBe(path);
});

test('a log stays open while its container stops and starts, and ends with its view', async () => {
  const container = sampleContainer();
  const { screen, text } = await show(container, 'logs');
  await expect.element(screen.getByText('No Log')).toBeVisible();
  await expect.poll(() => logs).toHaveLength(1);
  const [first] = logs;
  first?.callback('first-message', '');
  // The word "two" is split over two chunks and must be joined again, and the tags must appear as
  // text instead of being rendered.
  first?.callback('data', 'one <b>1</b>\ntw');
  first?.callback('data', 'o\n');
  await expect.poll(text).toBe('one <b>1</b>two');
  await expect.element(screen.getByText('No Log')).not.toBeVisible();

  publish({ ...container, State: 'exited' });
  await expect.element(screen.getByRole('button', { name: 'Start Container' })).toBeVisible();
  // The start event comes before the list shows the container as running, and neither may open a
  // second stream.
  page.send('container-started-event', container.Id);
  publish({ ...container });
  // Sent through the callback of the first request, which must still be connected to the same view
  // after the restart.
  first?.callback('data', 'again\n');
  await expect.poll(text).toBe('one <b>1</b>twoagain');
  expect(logs).toHaveLength(1);

  router.goto(`/containers/${container.Id}/summary`);
  // Leaving the tab cancels token 1, the one of the only stream, and does so once.
  await expect.poll(() => vi.mocked(window.cancelToken).mock.calls).toEqual([[1]]);
});

test('a cleared log begins after its last line, on later visits too', async () => {
  const container = sampleContainer();
  const { screen, text } = await show(container, 'logs');
  await expect.poll(() => logs).toHaveLength(1);
  logs[0]?.callback('data', 'old\n');
  await expect.poll(text).toBe('old');

  await screen.getByRole('button', { name: 'Clear logs' }).click();
  await expect.poll(text).toBe('');
  // Clearing asks for one more log, of just the last line and with its timestamp, to learn where
  // the cleared part ends.
  await expect.poll(() => logs[1]).toMatchObject({ timestamps: true, tail: 1 });
  logs[1]?.callback('data', '2024-05-01T10:00:00.000000007Z old\n');
  // Only the short request for the last line, token 2, is ended once it has its answer. The stream
  // itself, token 1, goes on.
  await expect.poll(() => vi.mocked(window.cancelToken).mock.calls).toEqual([[2]]);

  router.goto(`/containers/${container.Id}/summary`);
  await expect.element(screen.getByText('Engine ID')).toBeVisible();
  router.goto(`/containers/${container.Id}/logs`);
  // The time is handed on as the text it came in. A Date keeps milliseconds only and would lose
  // the final 7 nanoseconds, so the old line would show up again.
  await expect.poll(() => logs[2]?.since).toBe('2024-05-01T10:00:00.000000007Z');
});

test('each visit of the terminal leads to the shell, and typing goes there', async () => {
  const outputs: ((data: string) => void)[] = [];
  page.answer({
    // The new length that push returns serves as the id of the shell: 1 for the first visit, 2 for
    // the second.
    shellInContainer: async (_engineId, _id, output) => outputs.push(output),
    shellInContainerResize: async () => {},
    shellInContainerDetach: async () => {},
  });
  const container = sampleContainer();
  const { screen, text } = await show(container, 'terminal');
  await expect.poll(() => outputs).toHaveLength(1);
  outputs[0]?.('/ # ls');
  await expect.poll(text).toBe('/ # ls');
  router.goto(`/containers/${container.Id}/summary`);
  await expect.element(screen.getByText('Engine ID')).toBeVisible();

  router.goto(`/containers/${container.Id}/terminal`);
  await expect.poll(() => outputs).toHaveLength(2);
  // Leaving the tab has detached shell 1, while shell 2, just opened, is untouched.
  expect(vi.mocked(window.shellInContainerDetach).mock.calls).toEqual([[1]]);
  outputs[1]?.('/ # ls again');
  // The new visit starts with an empty terminal; the output of the first shell isn't carried over.
  await expect.poll(text).toBe('/ # ls again');

  // Whoever typed goes on typing after the container has stopped and started.
  const input = screen.getByRole('textbox', { name: 'Terminal input' });
  await expect.element(input).toHaveFocus();
  publish({ ...container, State: 'exited' });
  // Waits until the stop has taken the focus away, as otherwise the check below could pass on a
  // focus that was never lost.
  await expect.poll(() => document.activeElement).toBe(document.body);
  publish(container);
  await expect.element(input).toHaveFocus();

  // So does whoever starts it here, but nobody is torn away from anything else.
  for (const [name, expected] of [
    ['Start Container', 'Terminal input'],
    ['Delete Container', 'Delete Container'],
  ]) {
    publish({ ...container, State: 'exited' });
    await expect.element(screen.getByRole('button', { name: 'Start Container' })).toBeVisible();
    screen.getByRole('button', { name }).element().focus();
    publish(container);
    await expect.element(screen.getByRole('button', { name: 'Stop Container' })).toBeVisible();
    await expect.poll(() => document.activeElement?.ariaLabel).toBe(expected);
  }
});

test('a terminal of the container itself is there again when that was started again', async () => {
  const attached: { output(data: string): void; end(): void }[] = [];
  page.answer({
    getContainerInspect: async () => inspectInfo(true),
    // Keeps both callbacks of each attachment, and returns its position counted from 1 as its id.
    attachContainer: async (_engineId, _id, output, _onError, end) => attached.push({ output, end }),
    attachContainerSend: async () => {},
  });
  const container = sampleContainer();
  const { screen, text } = await show(container, 'tty');
  await expect.poll(() => attached).toHaveLength(1);
  attached[0]?.output('first');
  await expect.poll(text).toBe('first');
  // The attachment ends before the list says that the container has exited, so two different
  // messages follow one after the other.
  attached[0]?.end();
  await expect.element(screen.getByText('TTY has stopped')).toBeVisible();
  publish({ ...container, State: 'exited' });
  await expect.element(screen.getByText('Container is not running')).toBeVisible();

  publish({ ...container });
  await expect.poll(() => attached).toHaveLength(2);
  attached[1]?.output(' second');
  // Unlike a new shell, the second attachment writes on in the same terminal, after what the first
  // has left there.
  await expect.poll(text).toBe('first second');
  await expect.element(screen.getByText('TTY has stopped')).not.toBeVisible();
  await expect.element(screen.getByRole('textbox', { name: 'Terminal input' })).toHaveFocus();
  await userEvent.keyboard('x');
  // What is typed goes to attachment 2, not to the one that has ended.
  await expect.poll(() => vi.mocked(window.attachContainerSend).mock.calls).toEqual([[2, 'x']]);
  // Unmounted by hand to see what it ends: only attachment 2 is detached, as the first was already
  // over.
  await screen.unmount();
  expect(vi.mocked(window.attachContainerDetach).mock.calls).toEqual([[2]]);
});

test('a container that has ended before anybody could look says why', async () => {
  page.answer({
    getContainerInspect: async () => inspectInfo(true),
    readTerminalEnd: async () => ({ output: 'no database\r\n', exitCode: 7 }),
  });
  const { screen, text } = await show(sampleContainer({ State: 'exited' }), 'tty');
  // The flag s lets the dot match line breaks too, since the output and the exit code are on
  // separate lines.
  await expect.poll(text).toMatch(/no database.*Ended with exit code 7/s);
  await expect.element(screen.getByText('Container is not running')).not.toBeVisible();
});

test('the gauges end with the statistics, say when the engine has gone away', async () => {
  let end = (): void => {};
  page.answer({
    getContainerStats: async (_engineId, _id, _callback, onEnd) => {
      // Keeps the callback with which the engine closes the statistics, so the test decides when
      // that happens.
      end = onEnd;
      return 7;
    },
  });
  const { screen } = await show(sampleContainer(), 'summary');
  await expect.element(screen.getByText('vCPUs')).toBeVisible();
  end();
  await expect.element(screen.getByText('vCPUs')).not.toBeInTheDocument();
});

test('statistics end with the page, and the gauges with the container', async () => {
  // With total_usage 10 the processor share is 10 / 20 of 3 processors, which makes 150.0%. Memory
  // is 700 less 200 of cache, hence 500 B.
  const sample = (total_usage: number): ContainerStatsInfo =>
    JSON.parse(
      JSON.stringify({
        cpu_stats: { cpu_usage: { total_usage }, system_cpu_usage: total_usage * 2, online_cpus: 3 },
        precpu_stats: { cpu_usage: { total_usage: 0 }, system_cpu_usage: 0 },
        memory_stats: { usage: 700, limit: 1000, stats: { cache: 200 } },
      }),
    );
  let send: ((stats: ContainerStatsInfo) => void) | undefined;
  page.answer({
    getContainerStats: async (_engineId, _id, callback) => {
      send = callback;
      return 7;
    },
  });
  const container = sampleContainer();
  const { screen } = await show(container, 'summary');
  await expect.element(screen.getByText('vCPUs')).toBeVisible();
  // Both differences are 0 here, so the share would be 0 / 0; such a sample mustn't break the
  // gauges for those that follow.
  send?.(sample(0));
  await expect.element(screen.getByText('150.0%')).not.toBeInTheDocument();
  send?.(sample(10));
  await expect.element(screen.getByText('150.0%')).toBeVisible();
  await expect.element(screen.getByText('500 B')).toBeVisible();

  publish({ ...container, State: 'exited' });
  await expect.element(screen.getByText('vCPUs')).not.toBeInTheDocument();
  // The id is the one that getContainerStats gave out, and the statistics are stopped once,
  // although the page itself stays open.
  expect(window.stopContainerStats).toHaveBeenCalledExactlyOnceWith(7);
});

test('follows the health of a container, and says nothing of how long ago that was', async () => {
  // The time has no digits in this status, so it can't be cut off by looking for a number. The
  // state and the part in brackets remain.
  const container = sampleContainer({ Status: 'Up Less than a second (health: starting)' });
  const { screen } = await show(container, 'summary');
  await expect.element(screen.getByRole('cell', { name: 'up (health: starting)' })).toBeVisible();
  window.dispatchEvent(new Event('extensions-already-started'));
  // The exit code is in brackets just like the health and must survive, while the time after it is
  // dropped.
  for (const [Status, shown] of [
    ['Up 5 minutes (unhealthy)', 'up (unhealthy)'],
    ['Exited (0) About an hour ago', 'exited (0)'],
  ] as const) {
    // Answered before the event is sent, because the event carries only the id and the new status
    // has to be fetched from the list.
    page.answer({ listContainers: async () => [{ ...container, Status }] });
    page.send('container-health-event', container.Id);
    await expect.element(screen.getByRole('cell', { name: shown, exact: true })).toBeVisible();
  }
});
