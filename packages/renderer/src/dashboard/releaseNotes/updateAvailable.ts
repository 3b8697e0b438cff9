import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** Whether there is a newer version of the application. */
export const updateAvailable = writable(false);

new EventFedStore({
  name: 'updater',
  store: updateAvailable,
  load: () => window.velkorDesktopUpdateAvailable(),
}).setup();

window.events.receive('app-update-available', available => updateAvailable.set(available === true));
