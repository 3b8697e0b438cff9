import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { startedGate } from '../../stores/startedGate.ts';

/** The ports of the current context that lead to this machine. */
export const kubernetesCurrentContextPortForwards = writable<ForwardConfig[]>([]);

new EventFedStore(
  'kubernetes port forwards',
  kubernetesCurrentContextPortForwards,
  startedGate(),
  ['kubernetes-port-forwards-update', 'extensions-started'],
  ['extensions-already-started'],
  () => window.getKubernetesPortForwards(),
).setup();
