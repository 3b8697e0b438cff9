/*
 * Ties the store of tools to an EventFedStore, given the bridge call that loads the list and the
 * events for added, removed and changed tools.
 */
import type { CliToolInfo } from '@velkor-desktop/core-api/cli-tool-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The command-line tools that extensions look after. */
export const cliToolInfos = writable<CliToolInfo[]>([]);

new EventFedStore({
  name: 'cli tools',
  store: cliToolInfos,
  events: ['cli-tool-create', 'cli-tool-remove', 'cli-tool-change'],
  load: () => window.getCliToolInfos(),
}).setupWithPause();
