import type {
  KubernetesResourceName,
  KubernetesResources,
} from '@velkor-desktop/core-api/kubernetes-resources';
import { derived, type Readable } from 'svelte/store';
import { type KindDetails, type KubernetesRow, toKubernetesRow } from '../KubernetesRow.ts';
import { type KubernetesListing, kubernetesResources } from '../kubernetesResources.ts';

export interface WatchedObject<Resource, Row> {
  object: Resource;
  row: Row;
}

interface Watched<Resource, Row> {
  found?: WatchedObject<Resource, Row>;
  /** Whether the cluster has told what there is. */
  isComplete: boolean;
}

/** Follows one object of the current context. */
export function watchKubernetesResource<Name extends KubernetesResourceName, Details extends KindDetails>(
  resource: Name,
  name: string,
  namespace: string | undefined,
  describe: (object: KubernetesResources[Name]) => Details,
): Readable<Watched<KubernetesResources[Name], KubernetesRow & Details>> {
  let known: WatchedObject<KubernetesResources[Name], KubernetesRow & Details> | undefined;
  const listing: Readable<KubernetesListing<KubernetesResources[Name]>> = kubernetesResources[resource];
  return derived(listing, ({ scope, objects, isComplete }) => {
    const object = objects.find(
      ({ metadata }) =>
        metadata?.name === name && (namespace === undefined || metadata.namespace === namespace),
    );
    // While others change, this one stays what it is, and its page isn't drawn again.
    if (known?.object !== object) {
      known = object && scope && { object, row: toKubernetesRow(object, scope, describe(object)) };
    }
    return { found: known, isComplete };
  });
}
