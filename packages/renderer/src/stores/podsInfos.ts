import { derived, writable } from 'svelte/store';
import PodIcon from '../icons/PodIcon.svelte';
import type { PodInfoUI } from '../pods/PodInfoUI.ts';
import { PodUtils } from '../pods/PodUtils.ts';
import { deepTextMatch } from '../text/deepTextMatch.ts';
import { changeRecords } from './changeRecords.ts';
import { EventFedStore } from './EventFedStore.ts';
import { startedGate } from './startedGate.ts';

/** The pods of all engines. */
export const podsInfos = writable<PodInfoUI[]>([]);

/** What the pods list searches for: free text and the words `is:running` and `is:stopped`. */
export const podSearchPattern = writable('');

export const filtered = derived([podsInfos, podSearchPattern], ([pods, pattern]) => {
  const term = pattern
    .split(' ')
    .filter(word => !word.startsWith('is:'))
    .join(' ');
  return pods.filter(pod => deepTextMatch(pod, term) && hasWantedStatus(pod, pattern));
});

const podUtils = new PodUtils();

new EventFedStore(
  'pods',
  podsInfos,
  startedGate(),
  [
    'extension-started',
    'extension-stopped',
    'container-stopped-event',
    'container-die-event',
    'container-kill-event',
    'container-init-event',
    'container-removed-event',
    'container-created-event',
    'container-started-event',
    'container-paused-event',
    'container-unpaused-event',
    'provider-change',
    'provider-container-connection-update-status',
    'pod-event',
    'extensions-started',
  ],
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

export function setPodActionError(engineId: string, id: string, actionError: string): void {
  changeRecords(podsInfos, { engineId, id }, { status: 'ERROR', actionInProgress: false, actionError });
}

function hasWantedStatus({ status }: PodInfoUI, pattern: string): boolean {
  if (pattern.includes('is:running')) return status === 'RUNNING';
  return !pattern.includes('is:stopped') || status !== 'RUNNING';
}
