import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import { get, readonly, writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

const scope = writable<KubernetesScope | undefined>();

/** The current context and namespace; nothing while no context is current. */
export const kubernetesScope = readonly(scope);

/** What is shown of a cluster is built anew with each scope, so the same one isn't published again. */
const onlyOthers = {
  ...scope,
  set: (loaded: KubernetesScope | undefined) => {
    if (!isSameScope(loaded, get(scope))) scope.set(loaded);
  },
};

new EventFedStore({
  name: 'kubernetes scope',
  store: onlyOthers,
  events: ['extensions-started', 'kubernetes-context-update'],
  load: async () => {
    const [contextName, namespace = 'default'] = await Promise.all([
      window.kubernetesGetCurrentContextName(),
      window.kubernetesGetCurrentNamespace(),
    ]);
    return contextName ? { contextName, namespace } : undefined;
  },
}).setupWithPause();

export function isSameScope(first?: KubernetesScope, second?: KubernetesScope): boolean {
  return first?.contextName === second?.contextName && first?.namespace === second?.namespace;
}
