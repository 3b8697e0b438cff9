import '../testing/fakePage.ts';
import { get, writable } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { type EventEntry, EventFedStore, keyFilteredEvent } from './EventFedStore.ts';
import { eventStoreInfos } from './eventStoreInfos.ts';
import type { StartupEvent } from './startupEvents.ts';

let names = 0;

/** A store of numbers. */
function setUp({
  after = 'system-ready',
  events = ['volume-event'],
  load = async () => [1, 2],
  by = 'setup',
}: {
  after?: StartupEvent;
  events?: EventEntry[];
  load?: (...args: unknown[]) => Promise<unknown>;
  by?: 'setup' | 'setupWithDebounce' | 'setupWithPause';
}) {
  const store = writable<unknown>([]);
  const spy = vi.fn(load);
  const fed = new EventFedStore({
    name: `sample ${++names}`,
    store,
    after,
    events,
    pageEvents: ['sample-ended'],
    load: spy,
  });
  return { store, load: spy, info: fed[by]() };
}

/** Also what the main process never sends. */
function send(name: string, data?: unknown): void {
  const bus: { send(name: string, data?: unknown): void } = page;
  bus.send(name, data);
}

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('loads after events of the main process and of the page, and registers itself', async () => {
  const { store, info } = setUp({});
  window.dispatchEvent(new Event('sample-ended'));
  await vi.waitFor(() => expect(get(store)).toEqual([1, 2]));
  send('volume-event', { id: 7 });
  await vi.waitFor(() => expect(info.bufferEvents).toHaveLength(2));
  expect(info.bufferEvents.map(({ name, args }) => [name, args])).toEqual([
    ['sample-ended', []],
    ['volume-event', [{ id: 7 }]],
  ]);
  expect(info.size).toBe(2);
  expect(get(eventStoreInfos)).toContain(info);
});

test('a key filter lets only events of its keys through, without the settings’ values', async () => {
  const { load } = setUp({ events: [keyFilteredEvent('configuration-changed', ['a.b', 'c'])] });
  for (const payload of [undefined, 'a.b', {}, { key: 1 }, { key: 'a' }])
    send('configuration-changed', payload);
  await vi.advanceTimersByTimeAsync(0);
  expect(load).not.toHaveBeenCalled();
  send('configuration-changed', { key: 'c', value: 'http://user:password@proxy' });
  await vi.advanceTimersByTimeAsync(0);
  expect(load).toHaveBeenCalledExactlyOnceWith({ key: 'c' });
});

test('first loads when the extensions have started, at once, and passes over what comes before', async () => {
  const after = 'extensions-already-started';
  const setUpEach = () =>
    (['setup', 'setupWithDebounce', 'setupWithPause'] as const).map(by => setUp({ after, by }));
  const early = setUpEach();
  send('volume-event');
  await vi.advanceTimersByTimeAsync(0);
  for (const { load } of early) expect(load).not.toHaveBeenCalled();
  expect(early[0]?.info.bufferEvents).toMatchObject([{ name: 'volume-event', skipped: true }]);

  window.dispatchEvent(new Event(after));
  const all = [...early, ...setUpEach()];
  await vi.advanceTimersByTimeAsync(0);
  for (const { store } of all) expect(get(store)).toEqual([1, 2]);
  await vi.runAllTimersAsync();
  for (const { load } of all) expect(load).toHaveBeenCalledOnce();

  // The page hears of it again when some extensions take longer.
  send('volume-event');
  window.dispatchEvent(new Event(after));
  await vi.runAllTimersAsync();
  expect(early.map(({ load }) => load.mock.calls.length)).toEqual([3, 2, 3]);
});

test('two events a second apart give one load, one and a half seconds after the second', async () => {
  const { load, info } = setUp({ by: 'setupWithDebounce' });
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
  const { load } = setUp({ by: 'setupWithDebounce' });
  for (let second = 0; second < 8; second++) {
    send('volume-event');
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(load).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(load).toHaveBeenCalledTimes(2);
});

test('the first event of a burst is followed at once, the rest together', async () => {
  const { load } = setUp({ by: 'setupWithPause' });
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
  const { store } = setUp({ load: () => new Promise(resolve => answers.push(resolve)) });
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
  const { store, info } = setUp({ events: ['secret-event'], load: () => Promise.reject(failure) });
  send('secret-event');
  await vi.advanceTimersByTimeAsync(0);
  expect(errors).toHaveBeenCalledExactlyOnceWith(`Failed to update ${info.name}`, failure);
  await expect(info.fetch('fetchUsage')).rejects.toBe(failure);
  expect(info.bufferEvents.at(-1)).toMatchObject({ name: 'manual', args: ['fetchUsage'], skipped: false });
  expect(info.bufferEvents.at(-1)).not.toHaveProperty('length');
  expect(get(store)).toEqual([]);
  errors.mockRestore();
});

test('keeps the last hundred updates', async () => {
  const { info } = setUp({});
  for (let index = 0; index < 101; index++) send('volume-event', index);
  await vi.advanceTimersByTimeAsync(0);
  expect(info.bufferEvents).toHaveLength(100);
  expect(info.bufferEvents[0]?.args).toEqual([1]);
  info.clearEvents();
  expect(info.bufferEvents).toEqual([]);
});
