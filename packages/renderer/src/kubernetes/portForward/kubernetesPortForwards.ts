import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The ports of the current context that lead to this machine. */
export const kubernetesCurrentContextPortForwards = writable<ForwardConfig[]>([]);

new EventFedStore({
  name: 'kubernetes port forwards',
  store: kubernetesCurrentContextPortForwards,
  events: ['kubernetes-port-forwards-update', 'extensions-started'],
  load: () => window.getKubernetesPortForwards(),
}).setupWithPause();
