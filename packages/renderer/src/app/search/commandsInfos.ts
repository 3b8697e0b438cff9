import type { CommandPaletteEntry } from '@velkor-desktop/core-api/command-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The commands that the command palette offers, by title. */
export const commandsInfos = writable<CommandPaletteEntry[]>([]);

new EventFedStore(
  'commandsInfos',
  commandsInfos,
  () => true,
  ['commands-added', 'commands-removed'],
  ['system-ready'],
  () => window.getCommandPaletteCommands(),
).setupWithPause();
