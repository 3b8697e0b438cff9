/*
 * Calls the published functions as a page would, against a fake shell, and checks both what goes
 * out and what comes back. A test sets `answer` to reply to requests and uses `emit` to send
 * messages as the main process; `requests` and `sent` record the calls with and without a reply.
 * Before each test `initExposure` fills a new host, and its opening message is taken out of
 * `sent`, so tests see only their own traffic.
 */
import type { PageFunctions } from '@velkor-desktop/core-api/bridge/areas';
import type { BridgeHost, ConsoleLevel } from '@velkor-desktop/shell/bridge/BridgeHost';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildApiSender } from './buildApiSender.ts';
import { initExposure } from './initExposure.ts';

const levels = ['log', 'warn', 'trace', 'debug', 'error'] as const;

/** A shell whose main process is the test: it answers the requests and sends the messages. */
class FakeHost implements BridgeHost {
  readonly isFlatpak = false;
  readonly requests: unknown[][] = [];
  readonly sent: unknown[][] = [];
  readonly #listeners = new Map<string, ((...args: unknown[]) => void)[]>();
  #published: Record<string, unknown> = {};
  printInPage: (level: ConsoleLevel, texts: string[]) => void = () => {};
  /**
   * An empty reply, with neither `error` nor `result`, counts as success.
   */
  answer: (channel: string, ...args: unknown[]) => unknown = () => ({});

  publish(entries: Record<string, unknown>): void {
    this.#published = entries;
  }

  async invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    this.requests.push([channel, ...args]);
    // An `answer` that returns a promise keeps the request open until that settles.
    return this.answer(channel, ...args);
  }

  send(channel: string, ...args: unknown[]): void {
    this.sent.push([channel, ...args]);
  }

  on(channel: string, listener: (...args: unknown[]) => void): void {
    // A new array each time, so a listener added during an `emit` is first called by the next one.
    this.#listeners.set(channel, [...(this.#listeners.get(channel) ?? []), listener]);
  }

  onPageConsole(listener: (level: ConsoleLevel, texts: string[]) => void): void {
    this.printInPage = listener;
  }

  /** A message of the main process. */
  emit(channel: string, ...args: unknown[]): void {
    for (const listener of this.#listeners.get(channel) ?? []) listener(...args);
  }

  /** Calls a published function as the page does. */
  async call<Name extends keyof PageFunctions>(
    name: Name,
    ...args: Parameters<PageFunctions[Name]>
  ): Promise<unknown> {
    const published = this.#published[name];
    if (typeof published !== 'function') throw new Error(`${name} is not published`);
    return Reflect.apply(published, undefined, args);
  }
}

let host: FakeHost;
beforeEach(() => {
  // Silenced before `initExposure` runs, so that anything it wraps around the console prints
  // nothing.
  for (const level of levels) vi.spyOn(console, level).mockImplementation(() => {});
  // With a new host the counters start again, which is why tests can name caller ids from 1 and
  // dialog ids from 0.
  host = new FakeHost();
  initExposure(host);
  // The main process hears of a new page before any of its requests.
  expect(host.sent.splice(0)).toEqual([['page:opened']]);
});
afterEach(() => {
  vi.restoreAllMocks();
});

test('a request carries the arguments and resolves with the result', async () => {
  host.answer = () => ({ result: 'dark' });
  await expect(host.call('getConfigurationValue', 'preferences.appearance')).resolves.toBe('dark');
  await host.call('listVolumes');
  await host.call('createHash', 'text');
  // The page gave no argument for the volumes and only the text for the hash; `true` and `sha512`
  // are added on the way.
  expect(host.requests).toEqual([
    ['configuration-registry:getConfigurationValue', 'preferences.appearance'],
    ['container-provider-registry:listVolumes', true],
    ['util:createHash', 'sha512', 'text'],
  ]);
});

test('an error arrives with its message, name and extra fields', async () => {
  host.answer = () => ({
    error: { message: 'no such container', name: 'EngineError', extra: { statusCode: 404 } },
  });
  await expect(host.call('startContainer', 'docker.main', 'abc')).rejects.toMatchObject({
    message: 'no such container',
    name: 'EngineError',
    statusCode: 404,
  });
  // This one doesn't reject: the page gets the whole reply, with the `error` in it.
  const reply = await host.call('navigateToRoute', 'unknown');
  expect(reply).toHaveProperty('error.message', 'no such container');
});

test('terminals of one family are told apart, and end once', async () => {
  const open = () => ({
    onData: vi.fn<(data: string) => void>(),
    onError: vi.fn<(error: string) => void>(),
    onEnd: vi.fn<() => void>(),
  });
  const [first, second] = [open(), open()];
  host.answer = (channel, _engine, _container, callerId) => {
    // The shell's first output may come before the reply.
    host.emit(`${channel}-onData`, callerId, `# ${callerId}`);
    return { result: callerId };
  };
  for (const { onData, onError, onEnd } of [first, second]) {
    await host.call('shellInContainer', 'docker.main', 'abc', onData, onError, onEnd);
  }
  const channel = 'container-provider-registry:shellInContainer';
  // The first end removes caller 1, so the second end and the late data reach nobody, while caller
  // 2 goes on.
  host.emit(`${channel}-onEnd`, 1);
  host.emit(`${channel}-onEnd`, 1);
  host.emit(`${channel}-onData`, 1, 'late');
  host.emit(`${channel}-onData`, 2, 'more');
  expect(first.onData.mock.calls).toEqual([['# 1']]);
  expect(first.onEnd).toHaveBeenCalledTimes(1);
  expect(second.onData.mock.calls).toEqual([['# 2'], ['more']]);
});

test('operations that run at the same time hear their own logs', async () => {
  // Never settles, so both operations are still running when their logs come.
  host.answer = () => new Promise(() => {});
  const log = vi.fn();
  void host.call('createContainerProviderConnection', 'velkor', {}, 'engine', log);
  void host.call('createKubernetesProviderConnection', 'kind', {}, 'cluster', log);
  await vi.waitFor(() => expect(host.requests).toHaveLength(2));
  // A request holds the channel, provider, parameters and caller id, in this order. The provider
  // goes back as data, so swapped callers would show.
  for (const [, providerId, , callerId] of host.requests) {
    host.emit('provider-registry:taskConnection-onData', callerId, 'log', [providerId]);
  }
  // Both share one `log` function; the key given at the start, such as `engine`, comes first and
  // tells them apart.
  expect(log.mock.calls).toEqual([
    ['engine', 'log', ['velkor']],
    ['cluster', 'log', ['kind']],
  ]);
});

test('each piece of output is confirmed once the page has taken it', async () => {
  const taken = Promise.withResolvers<void>();
  await host.call('logsContainer', { engineId: 'a', containerId: 'b', callback: () => taken.promise });
  const channel = 'container-provider-registry:logsContainer-onData';
  host.emit(channel, 1, 'data', 'line');
  // A confirmation that didn't wait for the callback's promise would be queued before this
  // continuation, and so be in `sent` already.
  await Promise.resolve();
  expect(host.sent).toEqual([]);
  taken.resolve();
  await vi.waitFor(() => expect(host.sent).toEqual([[channel, 1]]));
  // The main process must not wait for a caller that has gone.
  host.emit(channel, 2, 'data', 'line');
  await vi.waitFor(() => expect(host.sent).toContainEqual([channel, 2]));
});

test('who follows objects of a cluster is forgotten once that has ended', async () => {
  const ended = Promise.withResolvers<object>();
  host.answer = () => ended.promise;
  const callback = vi.fn();
  const scope = { contextName: 'a', namespace: 'default' };
  const following = host.call('kubernetesFollowResources', scope, 'pods', callback, 1);
  // The channel is read from the recorded request, so `tell` works only after the call has gone
  // out.
  const tell = (): void => host.emit(`${host.requests[0]?.[0]}-onData`, 1, {});
  tell();
  ended.resolve({});
  // The reply settles the stream and removes its caller, so the second `tell` finds no listener.
  await following;
  tell();
  expect(callback).toHaveBeenCalledOnce();
});

test('an installation resolves at its end, and also after a reported failure', async () => {
  const [onLog, onError] = [vi.fn<(line: string) => void>(), vi.fn<(error: string) => void>()];
  const done = host.call('extensionInstallFromImage', 'registry.example.com/sample', onLog, onError);
  const failed = host.call('extensionInstallFromImage', 'registry.example.com/other', onLog, onError);
  // These requests go out one way, so they are in `sent`. The caller ids, 1 and 2, are left out of
  // the comparison.
  expect(host.sent.map(([channel, image]) => [channel, image])).toEqual([
    ['extension-installer:install-from-image', 'registry.example.com/sample'],
    ['extension-installer:install-from-image', 'registry.example.com/other'],
  ]);
  host.emit('extension-installer:install-from-image-log', 1, 'Pulling');
  host.emit('extension-installer:install-from-image-end', 1);
  host.emit('extension-installer:install-from-image-error', 2, 'not found');
  // The error event ends its stream just as the end event does. The failure is told through
  // `onError` alone, and the promise still resolves.
  await Promise.all([done, failed]);
  expect(onLog.mock.calls).toEqual([['Pulling']]);
  expect(onError.mock.calls).toEqual([['not found']]);
});

test('a file dialog resolves with what was chosen for its own request', async () => {
  const first = host.call('openDialog');
  const second = host.call('openDialog', { title: 'Choose a folder' });
  await vi.waitFor(() => expect(host.requests).toHaveLength(2));
  // Answered in reverse order, so that matching by order of arrival would fail. The message for
  // `0` carries no choice, which resolves to undefined.
  host.emit('dialog:open-save-dialog-response', '1', ['/tmp']);
  host.emit('dialog:open-save-dialog-response', '0');
  await expect(Promise.all([first, second])).resolves.toEqual([undefined, ['/tmp']]);
  host.answer = () => ({ error: { message: 'Browser window is not available' } });
  // The refused request itself rejects the call; no message with a choice is needed.
  await expect(host.call('saveDialog')).rejects.toThrow('Browser window is not available');
});

test('events reach the listeners of their name until these are disposed', () => {
  const events = buildApiSender();
  const [first, second] = [vi.fn(), vi.fn()];
  const subscription = events.receive('container-started-event', first);
  events.receive('container-started-event', second);
  events.send('container-started-event', 'abc');
  subscription.dispose();
  events.send('container-started-event', 'def');
  expect(first.mock.calls).toEqual([['abc']]);
  expect(second.mock.calls).toEqual([['abc'], ['def']]);
});

test('keeps the lines of the page and of the main process for the troubleshooting logs', async () => {
  host.printInPage('warn', ['slow', '3']);
  host.emit('console:output', 'log', ['System ready']);
  // Expected to leave no entry, unlike the `log` line before it.
  host.emit('console:output', 'info', ['not shown']);
  // The texts of a line are joined by spaces, and lines of the main process get a prefix that
  // tells them from the page's own.
  await expect(host.call('getDevtoolsConsoleLogs')).resolves.toEqual([
    { logType: 'warn', message: 'slow 3', date: expect.any(Date) },
    { logType: 'log', message: 'main ↪\uFE0F System ready', date: expect.any(Date) },
  ]);
});
