/*
 * Holds the commands of the palette in a store that is filled through `window` and fed by the
 * events of commands being added and removed.
 */
import type { CommandPaletteEntry } from '@velkor-desktop/core-api/command-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The commands that the command palette offers, by title. */
export const commandsInfos = writable<CommandPaletteEntry[]>([]);

new EventFedStore({
  name: 'commandsInfos',
  store: commandsInfos,
  after: 'system-ready',
  events: ['commands-added', 'commands-removed'],
  // The function is looked up on `window` when the list is loaded, not when this module is
  // imported.
  load: () => window.getCommandPaletteCommands(),
}).setupWithPause();
