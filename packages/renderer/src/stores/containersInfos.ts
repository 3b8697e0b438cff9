import { ContainerIcon } from '@velkor-desktop/ui';
import { writable } from 'svelte/store';
import type { ContainerInfoUI } from '../containers/ContainerInfoUI.ts';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { changeRecords } from './changeRecords.ts';
import { EventFedStore } from './EventFedStore.ts';
import { startedGate } from './startedGate.ts';

/** The containers of all engines. */
export const containersInfos = writable<ContainerInfoUI[]>([]);

/** Sooner than other lists: what happens to a container is to be seen at once, also while others come and go. */
const DEBOUNCE = 500;
const THROTTLE = 1500;

const containerUtils = new ContainerUtils();

new EventFedStore(
  'containers',
  containersInfos,
  startedGate(),
  [
    'extension-started',
    'container-stopped-event',
    'container-die-event',
    'container-kill-event',
    'container-init-event',
    'container-created-event',
    'container-started-event',
    'container-paused-event',
    'container-unpaused-event',
    'container-removed-event',
    'provider-change',
    'provider-container-connection-update-status',
    'pod-event',
    'extensions-started',
  ],
  ['extensions-already-started'],
  async () => (await window.listContainers()).map(container => containerUtils.getContainerInfoUI(container)),
  ContainerIcon,
).setupWithDebounce(DEBOUNCE, THROTTLE);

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
}

export function setContainerActionError(engineId: string, id: string, actionError: string): void {
  changeRecords(containersInfos, { engineId, id }, { state: 'ERROR', actionInProgress: false, actionError });
}
