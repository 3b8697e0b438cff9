/*
 * Tests the store that `createResourceStore` makes, with `engines` as what the engines hold and
 * `answer` as the time they take to tell it. Most steps change `engines`, send an event about some
 * other object and compare what is shown. The first store is shared by the tests, together with
 * its records and remembered failures, and the first test must run first: it expects an empty list
 * and then dispatches the start of the extensions, on which the later ones rely.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import AppLogo from '../icons/AppLogo.svelte';
import { page } from '../testing/fakePage.ts';
import { createResourceStore } from './createResourceStore.ts';

interface Thing {
  engineId: string;
  id: string;
  status: string;
  actionInProgress?: boolean;
  actionError?: string;
}

/** What the engines have: statuses by engine and id. */
let engines: Record<string, string>;
let answer: () => Promise<void>;

const createStore = () =>
  createResourceStore({
    name: 'networks',
    icon: AppLogo,
    events: ['container-started-event'],
    load: async (): Promise<Thing[]> => {
      const things = Object.entries(engines).map(([key, status]) => {
        const [engineId = '', id = ''] = key.split('/');
        return { engineId, id, status };
      });
      // The list is put together before this wait, so a slow answer tells what the engines had
      // when they were asked.
      await answer();
      return things;
    },
    identity: ['engineId', 'id'],
    status: 'status',
  });

const store = createStore();
const shown = (): unknown =>
  get(store.records).map(({ engineId, id, status, actionError = '' }) => [
    `${engineId}/${id}`,
    status,
    actionError,
  ]);

async function hearOfAnother(): Promise<void> {
  page.send('container-started-event', 'another');
  await vi.runAllTimersAsync();
}

beforeEach(() => {
  vi.useFakeTimers();
  engines = { 'a/1': 'RUNNING', 'b/1': 'RUNNING' };
  answer = async () => {};
  page.answer({ findSilentEngines: async () => [] });
});
afterEach(() => vi.useRealTimers());

test('loads once the extensions have started, whenever it was made, and follows its events within two seconds', async () => {
  await hearOfAnother();
  expect(shown()).toEqual([]);
  window.dispatchEvent(new Event('extensions-already-started'));
  await vi.runAllTimersAsync();
  expect(shown()).toHaveLength(2);

  engines = { 'a/2': 'RUNNING' };
  for (let time = 0; time < 2000; time += 200) {
    page.send('container-started-event', '2');
    await vi.advanceTimersByTimeAsync(200);
  }
  expect(shown()).toEqual([['a/2', 'RUNNING', '']]);

  // This store missed the start event. It loads at once because the event is among the past ones.
  const late = createStore();
  await vi.runAllTimersAsync();
  expect(get(late.records)).toHaveLength(1);
});

test('what an action does shows on its object alone, through all loads, until it has happened', async () => {
  await hearOfAnother();
  const { promise, resolve } = Promise.withResolvers<void>();
  // The operation stays pending until `resolve` is called, but `run` sets the status before it
  // first waits, so the record shows DELETING right away.
  const action = store.run({ engineId: 'b', id: '1' }, 'DELETING', () => promise);
  const deleting = [
    ['a/1', 'RUNNING', ''],
    ['b/1', 'DELETING', ''],
  ];
  expect(shown()).toEqual(deleting);
  await hearOfAnother();
  expect(shown()).toEqual(deleting);

  // A load that began before the end still holds the object.
  const slow = Promise.withResolvers<void>();
  answer = () => slow.promise;
  // The load takes its list and its `answer` before it returns a promise, so resetting `answer`
  // and deleting 'b/1' afterwards do not affect it.
  const load = store.reload();
  answer = async () => {};
  delete engines['b/1'];
  resolve();
  expect(await action).toBeUndefined();
  slow.resolve();
  await load;
  // The clock has not moved, so the action ended in the same millisecond in which the load began.
  // An ending that is not older than the question keeps the action's status.
  expect(shown()).toEqual(deleting);

  // The end is news without any event of the engine.
  await vi.runAllTimersAsync();
  expect(shown()).toEqual([['a/1', 'RUNNING', '']]);

  // An engine that takes long lists meanwhile what it had before.
  page.answer({ findSilentEngines: async () => [{ engineId: 'a', name: 'a' }] });
  // A silent engine without `listed` counts as asked at time 0. Each ending is later than that, so
  // STOPPING outlasts any number of loads.
  await store.run({ engineId: 'a', id: '1' }, 'STOPPING', async () => {});
  for (let load = 0; load < 2; load++) {
    await hearOfAnother();
    expect(shown()).toEqual([['a/1', 'STOPPING', '']]);
  }
  // Where something happens all the time it is always late, but has listed the object since.
  const listed = Date.now();
  // Now the engine's list is newer than the ending, so its EXITED is taken, even though the engine
  // is still reported as silent.
  page.answer({ findSilentEngines: async () => [{ engineId: 'a', name: 'a', listed }] });
  engines['a/1'] = 'EXITED';
  await hearOfAnother();
  expect(shown()).toEqual([['a/1', 'EXITED', '']]);
});

test('a failure brings the former status back and stays until there is something new to say', async () => {
  await hearOfAnother();
  const failed = store.run(get(store.records), 'STOPPING', async () => {
    throw new Error('refused');
  });
  // The promise of `run` is fulfilled with the error, not rejected, so callers have to look at the
  // result.
  expect(await failed).toEqual(new Error('refused'));
  const both = [
    ['a/1', 'RUNNING', 'refused'],
    ['b/1', 'RUNNING', 'refused'],
  ];
  expect(shown()).toEqual(both);
  await hearOfAnother();
  expect(shown()).toEqual(both);
  engines['b/1'] = 'EXITED';
  await hearOfAnother();
  // Each object has its own failure here: the new status of 'b/1' clears that one alone.
  expect(shown()).toEqual([both[0], ['b/1', 'EXITED', '']]);

  // Who deletes something while its engine is away must not take it for deleted.
  delete engines['b/1'];
  await hearOfAnother();
  const failWithout = (): Promise<unknown> =>
    store.run({ engineId: 'b', id: '1' }, 'DELETING', () => Promise.reject(new Error('no engine')));
  await failWithout();
  engines['b/1'] = 'EXITED';
  // The first load with 'b/1' in it records EXITED as the status after the failure, the second
  // finds it unchanged. Both must show the failure.
  for (let load = 0; load < 2; load++) {
    await hearOfAnother();
    expect(shown()).toEqual([both[0], ['b/1', 'EXITED', 'no engine']]);
  }

  // The engine can also go with the failure itself.
  const failWith = failWithout();
  delete engines['b/1'];
  await failWith;
  await hearOfAnother();
  engines['b/1'] = 'RUNNING';
  await hearOfAnother();
  // It was EXITED before, yet RUNNING does not count as news: no load has listed the object since
  // the failure, so there is no status to compare with.
  expect(shown()).toEqual([both[0], ['b/1', 'RUNNING', 'no engine']]);

  // The failure may show elsewhere, as that of a whole group does.
  delete engines['b/1'];
  // The last load recorded a status for the old failure, so it is forgotten once the object is
  // missing from the list.
  await hearOfAnother();
  await failWithout();
  // No record is there to change, but the remembered failure is removed too. Otherwise it would
  // show when 'b/1' is back.
  store.clearError({ engineId: 'b', id: '1' });
  engines['b/1'] = 'EXITED';
  await hearOfAnother();
  expect(shown()).toEqual([both[0], ['b/1', 'EXITED', '']]);
});
