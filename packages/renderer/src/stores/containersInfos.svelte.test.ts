/*
 * Runs the containers store against a fake page: `page.answer` sets what the engines list,
 * `page.send` plays events of the main process, and fake timers let the store's waiting times pass
 * at once. The tests share the one store of the imported module, so each begins by dispatching the
 * start of the extensions or by checking what happens before it. They cover when the list is
 * loaded, and how an action's state and failure are merged into later loads.
 */
import '../testing/fakePage.ts';
import type { ContainerInfo } from '@velkor-desktop/core-api/container-info';
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from '../testing/fakePage.ts';
import {
  clearContainerActionInProgress,
  containersInfos,
  setContainerActionError,
  updateContainerStatus,
} from './containersInfos.ts';

function container(engineId: string, Id: string): ContainerInfo {
  return {
    Id,
    Names: [`/${Id}`],
    Image: 'web',
    ImageID: 'sha256:1',
    Created: 0,
    State: 'running',
    StartedAt: '',
    Ports: [],
    Labels: {},
    ImageBase64RepoTag: btoa('web'),
    engineId,
    engineName: engineId,
    engineType: 'docker',
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  // Both engines have a container with Id '1', so a change that matched by id alone would show on
  // the wrong one too.
  page.answer({ listContainers: async () => [container('a', '1'), container('b', '1')] });
});
afterEach(() => vi.useRealTimers());

test('engines are asked once the extensions have started, and again after their events', async () => {
  page.send('container-started-event', '1');
  await vi.runAllTimersAsync();
  expect(window.listContainers).not.toHaveBeenCalled();

  window.dispatchEvent(new Event('extensions-already-started'));
  await vi.runAllTimersAsync();
  expect(get(containersInfos)).toHaveLength(2);

  // A container is to be seen within two seconds, also while others keep the engine busy.
  page.answer({ listContainers: async () => [container('a', '2')] });
  // Events 200 ms apart keep restarting the debounce of 500 ms, so it cannot fire in this loop.
  // The load comes from the throttle, 1500 ms after the first event.
  for (let time = 0; time < 2000; time += 200) {
    page.send('container-created-event', '2');
    await vi.advanceTimersByTimeAsync(200);
  }
  expect(get(containersInfos).map(({ id }) => id)).toEqual(['2']);
});

test('what an action does to a container shows only there, and only until the next load', async () => {
  const states = () =>
    get(containersInfos).map(({ state, actionInProgress, actionError }) => [
      state,
      actionInProgress,
      actionError,
    ]);
  const untouched = ['RUNNING', undefined, undefined];
  window.dispatchEvent(new Event('extensions-already-started'));
  await vi.runAllTimersAsync();

  updateContainerStatus('b', '1', 'STOPPING');
  expect(states()).toEqual([untouched, ['STOPPING', true, '']]);
  setContainerActionError('b', '1', 'no such container');
  expect(states()).toEqual([untouched, ['ERROR', false, 'no such container']]);
  updateContainerStatus('b', '1', 'DELETING');
  // Only the progress flag is cleared. DELETING stays until a load brings the engine's own state.
  clearContainerActionInProgress('b', '1');
  expect(states()).toEqual([untouched, ['DELETING', false, '']]);

  page.send('container-die-event', '1');
  await vi.runAllTimersAsync();
  expect(states()).toEqual([untouched, untouched]);
});

test("other containers' events take away neither an action's state nor its failure", async () => {
  const shown = () => get(containersInfos).map(({ state, actionError = '' }) => [state, actionError]);
  const load = async (...states: string[]): Promise<void> => {
    page.answer({
      listContainers: async () => states.map((State, index) => ({ ...container('a', `${index}`), State })),
    });
    page.send('container-created-event', 'another');
    await vi.runAllTimersAsync();
  };
  window.dispatchEvent(new Event('extensions-already-started'));
  // This first load also records the engine's states, RUNNING and EXITED, against which later
  // loads judge whether a failure is outdated.
  await load('running', 'exited');

  updateContainerStatus('a', '0', 'STOPPING');
  setContainerActionError('a', '1', 'port is taken');
  // The engine repeats both states, so the failure stays. The ERROR set with it does not: the
  // state shown is again the engine's EXITED.
  await load('running', 'exited');
  expect(shown()).toEqual([
    ['STOPPING', ''],
    ['EXITED', 'port is taken'],
  ]);

  // Container 1 went from EXITED to RUNNING, which drops its failure. Container 0 is still in
  // progress and keeps STOPPING, although the engine already says exited.
  await load('exited', 'running');
  clearContainerActionInProgress('a', '0');
  // The end of an action is news without any event of the engine.
  await vi.runAllTimersAsync();
  expect(shown()).toEqual([
    ['EXITED', ''],
    ['RUNNING', ''],
  ]);
});
