import { ContainerIcon } from '@velkor-desktop/ui';
import { get, writable } from 'svelte/store';
import type { ContainerInfoUI } from '../containers/ContainerInfoUI.ts';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { changeRecords } from './changeRecords.ts';
import { containerEvents } from './containerEvents.ts';
import { EventFedStore } from './EventFedStore.ts';
import { startedGate } from './startedGate.ts';

/** The containers of all engines. */
export const containersInfos = writable<ContainerInfoUI[]>([]);

/** Sooner than other lists: what happens to a container is to be seen at once, also while others come and go. */
const DEBOUNCE = 500;
const THROTTLE = 1500;

/** The engine has no event for what failed, or did not have to be done: its list tells how the container is now. */
const ACTION_ENDED = 'container-action-ended';

const containerUtils = new ContainerUtils();

/** The state that its engine gave each container last. */
let engineStates: ReadonlyMap<string, string> = new Map();

const info = new EventFedStore(
  'containers',
  containersInfos,
  startedGate(),
  [
    ...containerEvents,
    'extension-started',
    'container-paused-event',
    'container-unpaused-event',
    'container-renamed-event',
    'provider-change',
    'provider-container-connection-update-status',
    'pod-event',
    'extensions-started',
  ],
  ['extensions-already-started', ACTION_ENDED],
  async () =>
    keepActions(
      (await window.listContainers()).map(container => containerUtils.getContainerInfoUI(container)),
    ),
  ContainerIcon,
).setupWithDebounce(DEBOUNCE, THROTTLE);

// Without a list there is nothing to look at until a burst of events has passed.
window.addEventListener('extensions-already-started', () => {
  info.fetch().catch((error: unknown) => console.error('Failed to update containers', error));
});

/** Shows what an action is doing to a container. */
export function updateContainerStatus(
  engineId: string,
  id: string,
  state: string,
  actionInProgress = true,
  actionError = '',
): void {
  changeRecords(containersInfos, { engineId, id }, { state, actionInProgress, actionError });
}

export function clearContainerActionInProgress(engineId: string, id: string): void {
  changeRecords(containersInfos, { engineId, id }, { actionInProgress: false });
  window.dispatchEvent(new Event(ACTION_ENDED));
}

export function setContainerActionError(engineId: string, id: string, actionError: string): void {
  changeRecords(containersInfos, { engineId, id }, { state: 'ERROR', actionInProgress: false, actionError });
  window.dispatchEvent(new Event(ACTION_ENDED));
}

/**
 * What an action is doing to a container stays on the screen until it ends, and why it failed until the engine has
 * something new to say of that container: the list is loaded after every event of any container.
 */
function keepActions(loaded: ContainerInfoUI[]): ContainerInfoUI[] {
  const shown = new Map(get(containersInfos).map(container => [getKey(container), container]));
  const containers = loaded.map(container => {
    const key = getKey(container);
    const { state, actionInProgress, actionError } = shown.get(key) ?? container;
    if (actionInProgress) return { ...container, state, actionInProgress };
    return actionError && engineStates.get(key) === container.state
      ? { ...container, actionError }
      : container;
  });
  engineStates = new Map(loaded.map(container => [getKey(container), container.state]));
  return containers;
}

function getKey({ engineId, id }: ContainerInfoUI): string {
  return `${engineId} ${id}`;
}
