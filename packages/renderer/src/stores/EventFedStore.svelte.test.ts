import { get, writable } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type EventEntry, EventFedStore, type EventFedStoreInfo, keyFilteredEvent } from './EventFedStore.ts';
import { eventStoreInfos } from './eventStoreInfos.ts';

let names = 0;

/** A store of numbers over a bus that the test drives. */
function setUp(options: {
  events?: EventEntry[];
  check?: (entry: string) => boolean;
  load?: (...args: unknown[]) => Promise<unknown>;
  delayed?: boolean;
  paced?: boolean;
}) {
  const listeners = new Map<string, (data: unknown) => void>();
  const page = new EventTarget();
  const store = writable<unknown>([]);
  const load = vi.fn(options.load ?? (async () => [1, 2]));
  const fed = new EventFedStore(
    `sample ${++names}`,
    store,
    options.check ?? (() => true),
    options.events ?? ['volume-event'],
    ['system-ready'],
    load,
    undefined,
    { bus: { receive: (name, listener) => listeners.set(name, listener) }, page },
  );
  const info: EventFedStoreInfo = options.delayed
    ? fed.setupWithDebounce()
    : options.paced
      ? fed.setupWithPause()
      : fed.setup();
  const send = (name: string, data?: unknown): void => listeners.get(name)?.(data);
  return { store, load, info, send, page };
}

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('loads after events of the main process and of the page, and registers itself', async () => {
  const { store, info, send, page } = setUp({});
  page.dispatchEvent(new Event('system-ready'));
  await vi.waitFor(() => expect(get(store)).toEqual([1, 2]));
  send('volume-event', { id: 7 });
  await vi.waitFor(() => expect(info.bufferEvents).toHaveLength(2));
  expect(info.bufferEvents.map(({ name, args }) => [name, args])).toEqual([
    ['system-ready', []],
    ['volume-event', [{ id: 7 }]],
  ]);
  expect(info.size).toBe(2);
  expect(get(eventStoreInfos)).toContain(info);
});

test('a key filter lets only events of its keys through, without the settings’ values', async () => {
  const { load, send } = setUp({ events: [keyFilteredEvent('configuration-changed', ['a.b', 'c'])] });
  for (const payload of [undefined, 'a.b', {}, { key: 1 }, { key: 'a' }])
    send('configuration-changed', payload);
  await vi.advanceTimersByTimeAsync(0);
  expect(load).not.toHaveBeenCalled();
  send('configuration-changed', { key: 'c', value: 'http://user:password@proxy' });
  await vi.advanceTimersByTimeAsync(0);
  expect(load).toHaveBeenCalledExactlyOnceWith({ key: 'c' });
});

test('a refused event is recorded as skipped and leaves the value', async () => {
  const { store, load, info, send } = setUp({ check: () => false });
  send('volume-event');
  await vi.advanceTimersByTimeAsync(0);
  expect(load).not.toHaveBeenCalled();
  expect(info.bufferEvents).toMatchObject([{ name: 'volume-event', skipped: true }]);
  expect(get(store)).toEqual([]);
});

test('two events a second apart give one load, one and a half seconds after the second', async () => {
  const { load, info, send } = setUp({ delayed: true });
  send('volume-event', 1);
  await vi.advanceTimersByTimeAsync(1000);
  send('volume-event', 2);
  await vi.advanceTimersByTimeAsync(1499);
  expect(load).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(load).toHaveBeenCalledExactlyOnceWith(2);
  expect(info.bufferEvents.map(({ name }) => name)).toEqual(['debounce-volume-event', 'volume-event']);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(load).toHaveBeenCalledTimes(1);
});

test('a long burst loads every five seconds and once after its end', async () => {
  const { load, send } = setUp({ delayed: true });
  for (let second = 0; second < 8; second++) {
    send('volume-event');
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(load).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(load).toHaveBeenCalledTimes(2);
});

test('the first event of a burst is followed at once, the rest together', async () => {
  const { load, send } = setUp({ paced: true });
  for (const payload of [1, 2, 3]) send('volume-event', payload);
  await vi.advanceTimersByTimeAsync(0);
  expect(load.mock.calls).toEqual([[1]]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(load.mock.calls).toEqual([[1], [3]]);
  send('volume-event', 4);
  await vi.advanceTimersByTimeAsync(0);
  expect(load).toHaveBeenLastCalledWith(4);
});

test('a slow older load does not replace a newer list', async () => {
  const answers: ((list: string[]) => void)[] = [];
  const { store, send } = setUp({ load: () => new Promise(resolve => answers.push(resolve)) });
  send('volume-event');
  send('volume-event');
  await vi.advanceTimersByTimeAsync(0);
  answers[1]?.(['new']);
  await vi.advanceTimersByTimeAsync(0);
  answers[0]?.(['old', 'deleted']);
  await vi.advanceTimersByTimeAsync(0);
  expect(get(store)).toEqual(['new']);
});

test('a failed load keeps the value; a forced one tells its caller', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = new Error('engine is gone');
  const { store, info, send } = setUp({ load: () => Promise.reject(failure), check: () => false });
  send('volume-event');
  await expect(info.fetch('fetchUsage')).rejects.toBe(failure);
  expect(info.bufferEvents.at(-1)).toMatchObject({ name: 'manual', args: ['fetchUsage'], skipped: false });
  expect(info.bufferEvents.at(-1)).not.toHaveProperty('length');
  expect(get(store)).toEqual([]);
  errors.mockRestore();
});

test('keeps the last hundred updates', async () => {
  const { info, send } = setUp({});
  for (let index = 0; index < 101; index++) send('volume-event', index);
  await vi.advanceTimersByTimeAsync(0);
  expect(info.bufferEvents).toHaveLength(100);
  expect(info.bufferEvents[0]?.args).toEqual([1]);
  info.clearEvents();
  expect(info.bufferEvents).toEqual([]);
});
