import type {
  ContextHealth,
  ContextPermission,
  ResourceCount,
} from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import { derived, type Readable, type Writable, writable } from 'svelte/store';
import { type EventEntry, EventFedStore } from '../../stores/EventFedStore.ts';
import { kubernetesScope } from './kubernetesScope.ts';

/** What is known of the clusters that are looked at. */
export const kubernetesContextsHealths = writable<ContextHealth[]>([]);
export const kubernetesContextsPermissions = writable<ContextPermission[]>([]);
export const kubernetesResourcesCount = writable<ResourceCount[]>([]);
export const kubernetesActiveResourcesCount = writable<ResourceCount[]>([]);

/** While much changes on a cluster, its counts are asked for this often. */
const COUNTS_PAUSE = 100;

follow('contexts healths', kubernetesContextsHealths, 'kubernetes-contexts-healths', () =>
  window.kubernetesGetContextsHealths(),
).setupWithPause();
follow('contexts permissions', kubernetesContextsPermissions, 'kubernetes-contexts-permissions', () =>
  window.kubernetesGetContextsPermissions(),
).setupWithPause();
follow('kubernetes resources count', kubernetesResourcesCount, 'kubernetes-resources-count', () =>
  window.kubernetesGetResourcesCount(),
).setupWithDebounce(COUNTS_PAUSE, COUNTS_PAUSE);
follow(
  'kubernetes active resources count',
  kubernetesActiveResourcesCount,
  'kubernetes-active-resources-count',
  () => window.kubernetesGetActiveResourcesCount(),
).setupWithDebounce(COUNTS_PAUSE, COUNTS_PAUSE);

/** The health of the current context, once it has been looked at. */
export const kubernetesCurrentHealth = derived(
  [kubernetesScope, kubernetesContextsHealths],
  ([scope, healths]) => healths.find(({ contextName }) => contextName === scope?.contextName),
);

/** The current cluster was looked at and wasn't there. It stays so while it is looked at again. */
export const kubernetesIsUnreachable = derived(
  kubernetesCurrentHealth,
  health => health !== undefined && !health.reachable && (!health.checking || Boolean(health.errorMessage)),
);

/** How many objects of some resources the current context and namespace have; nothing while the cluster hasn't told. */
export const kubernetesCurrentCounts = currentCounts(kubernetesResourcesCount);
export const kubernetesCurrentActiveCounts = currentCounts(kubernetesActiveResourcesCount);

/** The resources that the user may not see in the current context. */
export const kubernetesForbiddenResources = derived(
  [kubernetesScope, kubernetesContextsPermissions],
  ([scope, permissions]) =>
    new Set(
      permissions
        .filter(({ contextName, permitted }) => contextName === scope?.contextName && !permitted)
        .map(({ resourceName }) => resourceName),
    ),
);

function follow<State>(
  name: string,
  store: Writable<State>,
  event: EventEntry,
  load: () => Promise<State>,
): EventFedStore<State> {
  return new EventFedStore({ name, store, events: [event, 'extension-stopped', 'extensions-started'], load });
}

function currentCounts(
  counts: Readable<ResourceCount[]>,
): Readable<(resources: readonly KubernetesResourceName[]) => number | undefined> {
  return derived([kubernetesScope, counts], ([scope, entries]) => {
    const current = entries.filter(({ contextName }) => contextName === scope?.contextName);
    const byResource = new Map(current.map(({ resourceName, count }) => [resourceName, count]));
    return (resources: readonly KubernetesResourceName[]) => {
      const known = resources.flatMap(resource => byResource.get(resource) ?? []);
      return known.length > 0 ? known.reduce((sum, count) => sum + count) : undefined;
    };
  });
}
