/*
 * Holds the pods as UI records and derives those that fit both the searched text and the wanted
 * status. Loads, brought on by engine, container and pod events, supply the records; the three
 * action functions overwrite single fields of one pod in between, so that the page can show an
 * action's progress or failure.
 */
import { derived, writable } from 'svelte/store';
import PodIcon from '../icons/PodIcon.svelte';
import type { PodInfoUI } from '../pods/PodInfoUI.ts';
import { PodUtils } from '../pods/PodUtils.ts';
import { deepTextMatch } from '../text/deepTextMatch.ts';
import { filterWords } from '../text/filterWords.ts';
import { changeRecords } from './changeRecords.ts';
import { containerEvents } from './containerEvents.ts';
import { EventFedStore } from './EventFedStore.ts';
import { engineEvents } from './engineEvents.ts';
import { startedGate } from './startedGate.ts';

/** The pods of all engines. */
export const podsInfos = writable<PodInfoUI[]>([]);

/** What the pods list searches for: free text and the words `is:running` and `is:stopped`. */
export const podSearchPattern = writable('');

export const filtered = derived([podsInfos, podSearchPattern], ([pods, pattern]) => {
  // The `is:` words are kept out of the text match and judged by status: `web is:running` looks
  // for `web` among running pods.
  const term = filterWords(pattern, word => !word.startsWith('is:'));
  return pods.filter(pod => deepTextMatch(pod, term) && hasWantedStatus(pod, pattern));
});

const podUtils = new PodUtils();

new EventFedStore(
  'pods',
  podsInfos,
  startedGate(),
  [...engineEvents, ...containerEvents, 'container-paused-event', 'container-unpaused-event', 'pod-event'],
  ['extensions-already-started'],
  async () => (await window.listPods()).map(pod => podUtils.getPodInfoUI(pod)),
  PodIcon,
).setupWithDebounce();

/** Shows what an action is doing to a pod. */
export function updatePodStatus(engineId: string, id: string, status: string): void {
  changeRecords(podsInfos, { engineId, id }, { status, actionInProgress: true, actionError: '' });
}

export function clearPodActionInProgress(engineId: string, id: string): void {
  changeRecords(podsInfos, { engineId, id }, { actionInProgress: false });
}

/**
 * The message remains until updatePodStatus empties it at the next action or a load replaces the
 * record.
 */
export function setPodActionError(engineId: string, id: string, actionError: string): void {
  changeRecords(podsInfos, { engineId, id }, { status: 'ERROR', actionInProgress: false, actionError });
}

function hasWantedStatus({ status }: PodInfoUI, pattern: string): boolean {
  // With both words in the pattern, `is:running` wins because it is tested first; with neither,
  // each pod passes. Whatever is not exactly RUNNING counts as stopped, also the ERROR of a failed
  // action.
  if (pattern.includes('is:running')) return status === 'RUNNING';
  return !pattern.includes('is:stopped') || status !== 'RUNNING';
}
