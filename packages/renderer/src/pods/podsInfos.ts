/*
 * Keeps the pods of the engines in a store: window.listPods supplies them, PodUtils gives them the
 * form that the screens use, and the filter derives the matching ones from the records and the
 * search pattern. Removal goes through the store as well, under the status DELETING.
 */
import { derived } from 'svelte/store';
import PodIcon from '../icons/PodIcon.svelte';
import { containerEvents } from '../stores/containerEvents.ts';
import { createResourceStore } from '../stores/createResourceStore.ts';
import { engineEvents } from '../stores/engineEvents.ts';
import { deepTextMatch } from '../text/deepTextMatch.ts';
import { filterWords } from '../text/filterWords.ts';
import type { PodInfoUI } from './PodInfoUI.ts';
import { PodUtils } from './PodUtils.ts';

const podUtils = new PodUtils();

export const podsStore = createResourceStore({
  name: 'pods',
  icon: PodIcon,
  events: [
    ...engineEvents,
    ...containerEvents,
    'container-paused-event',
    'container-unpaused-event',
    'pod-event',
  ],
  load: async () => (await window.listPods()).map(pod => podUtils.getPodInfoUI(pod)),
  identity: ['engineId', 'id'],
  status: 'status',
  filter: (pods, searchPattern) =>
    derived([pods, searchPattern], ([all, pattern]) => {
      // Status words are no text to look for: web is:stopped searches for web, and hasWantedStatus
      // reads the rest from the whole pattern.
      const term = filterWords(pattern, word => !word.startsWith('is:'));
      return all.filter(pod => deepTextMatch(pod, term) && hasWantedStatus(pod, pattern));
    }),
});

/** The pods of all engines. */
export const podsInfos = podsStore.records;
/** What the pods list searches for: free text and the words `is:running` and `is:stopped`. */
export const podSearchPattern = podsStore.searchPattern;
export const filtered = podsStore.filtered;

/** Answers with the failure, if there was one. */
export function removePod({ engineId, id }: { engineId: string; id: string }): Promise<Error | undefined> {
  return podsStore.run({ engineId, id }, 'DELETING', () => window.removePod(engineId, id));
}

function hasWantedStatus({ status }: PodInfoUI, pattern: string): boolean {
  // Statuses are in upper case since PodUtils makes them so. Whatever is not RUNNING counts as
  // stopped, DEGRADED included, and without a status word any pod passes.
  if (pattern.includes('is:running')) return status === 'RUNNING';
  return !pattern.includes('is:stopped') || status !== 'RUNNING';
}
