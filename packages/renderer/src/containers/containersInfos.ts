/*
 * Sets up the store that holds the containers of all engines as UI records. The listed events are
 * those that concern it, `load` fetches the whole list anew, and a record is identified by its
 * engine and id together.
 */
import { ContainerIcon } from '@velkor-desktop/ui';
import { containerEvents } from '../stores/containerEvents.ts';
import { createResourceStore } from '../stores/createResourceStore.ts';
import { ContainerUtils } from './ContainerUtils.ts';

const containerUtils = new ContainerUtils();

export const containersStore = createResourceStore({
  name: 'containers',
  icon: ContainerIcon,
  events: [
    ...containerEvents,
    'extension-started',
    'container-paused-event',
    'container-unpaused-event',
    'container-renamed-event',
    'container-health-event',
    'provider-change',
    'provider-container-connection-update-status',
    'pod-event',
    'extensions-started',
  ],
  // Engines' records are converted here, so readers of the store get only the UI form.
  load: async () =>
    (await window.listContainers()).map(container => containerUtils.getContainerInfoUI(container)),
  identity: ['engineId', 'id'],
  status: 'state',
});

/** The containers of all engines. */
export const containersInfos = containersStore.records;
