import type { ContextGeneralState } from '@velkor-desktop/core-api/kubernetes-context';
import { writable } from 'svelte/store';
import { EventFedStore } from './EventFedStore.ts';
import { startedGate } from './startedGate.ts';

/** What is known of each context, by its name. Nothing while the clusters are followed in the experimental way. */
export const kubernetesContextsState = writable<Readonly<Record<string, ContextGeneralState>>>({});

new EventFedStore(
  'kubernetes contexts state',
  kubernetesContextsState,
  startedGate(),
  ['kubernetes-contexts-general-state-update', 'extensions-started'],
  ['extensions-already-started'],
  () => window.kubernetesGetContextsGeneralState(),
).setup();
