import type { CliToolInfo } from '@velkor-desktop/core-api/cli-tool-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { startedGate } from '../../stores/startedGate.ts';

/** The command-line tools that extensions look after. */
export const cliToolInfos = writable<CliToolInfo[]>([]);

new EventFedStore(
  'cli tools',
  cliToolInfos,
  startedGate(),
  ['cli-tool-create', 'cli-tool-remove', 'cli-tool-change'],
  ['extensions-already-started'],
  () => window.getCliToolInfos(),
).setup();
