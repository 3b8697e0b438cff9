import type { KubernetesObject } from '@kubernetes/client-node';
import type {
  KubernetesResourceName,
  KubernetesResources,
} from '@velkor-desktop/core-api/kubernetes-resources';
import { derived, type Readable } from 'svelte/store';
import { type KindDetails, type KubernetesRow, toKubernetesRow } from '../KubernetesRow.ts';
import { kubernetesResources } from '../kubernetesResources.ts';

/** A resource that a list shows. */
export interface KubernetesListKind<Row> {
  readonly resource: KubernetesResourceName;
  readonly listing: Readable<KubernetesRows<Row>>;
}

interface KubernetesRows<Row> {
  rows: readonly ListedObject<Row>[];
  /** Whether the cluster has told what there is. */
  isComplete: boolean;
}

/** An object, which is searched, and its row. */
interface ListedObject<Row> {
  object: KubernetesObject;
  row: Row;
}

/** @param describe tells of an object what its kind's columns show */
export function kubernetesListKind<Name extends KubernetesResourceName, Details extends KindDetails>(
  resource: Name,
  describe: (object: KubernetesResources[Name]) => Details,
): KubernetesListKind<KubernetesRow & Details> {
  // Only what has changed gets another row, so that only that is drawn again.
  const known = new WeakMap<object, ListedObject<KubernetesRow & Details>>();
  const store: Readable<{
    scope?: KubernetesRow['scope'];
    objects: readonly KubernetesResources[Name][];
    isComplete: boolean;
  }> = kubernetesResources[resource];
  return {
    resource,
    listing: derived(store, ({ scope, objects, isComplete }) => ({
      isComplete,
      rows: scope
        ? objects.map(object => {
            const listed = known.get(object) ?? {
              object,
              row: toKubernetesRow(object, scope, describe(object)),
            };
            known.set(object, listed);
            return listed;
          })
        : [],
    })),
  };
}
