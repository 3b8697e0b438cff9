/*
 * Offers a store for each resource with the objects of the current context and namespace. The
 * first subscriber starts the following and the last one to leave ends it. Each change of the
 * scope ends the former following, empties the listing and begins anew. Changes then arrive in
 * parts, are gathered in a map by uid and are published as a whole, at once or after a short
 * pause.
 */
import type { KubernetesObject } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { ResourceChanges } from '@velkor-desktop/core-api/kubernetes-monitoring';
import {
  type KubernetesResourceName,
  type KubernetesResources,
  kubernetesKinds,
} from '@velkor-desktop/core-api/kubernetes-resources';
import { type Readable, readable } from 'svelte/store';
import { openCancellable } from '../stores/openCancellable.ts';
import { kubernetesScope } from './context/kubernetesScope.ts';

/** What there is of one resource. */
export interface KubernetesListing<Resource> {
  /** Where the objects are; nothing while no context is current. */
  scope?: KubernetesScope;
  objects: readonly Resource[];
  /** Whether the cluster has told what there is. */
  isComplete: boolean;
}

/** While a long list comes in parts, it is shown this often. */
const LISTING_PAUSE = 100;

/**
 * Mapped over all resource names, so that a resource without a store is a type error.
 */
type Listings = {
  readonly [Name in KubernetesResourceName]: Readable<KubernetesListing<KubernetesResources[Name]>>;
};

/** The objects of the current context and namespace. Each resource is followed while somebody subscribes. */
export const kubernetesResources: Listings = {
  pods: listing('pods'),
  deployments: listing('deployments'),
  services: listing('services'),
  ingresses: listing('ingresses'),
  routes: listing('routes'),
  configmaps: listing('configmaps'),
  secrets: listing('secrets'),
  nodes: listing('nodes'),
  persistentvolumeclaims: listing('persistentvolumeclaims'),
  events: listing('events'),
  cronjobs: listing('cronjobs'),
  jobs: listing('jobs'),
};

function listing<Name extends KubernetesResourceName>(
  resource: Name,
): Readable<KubernetesListing<KubernetesResources[Name]>> {
  // The value before anything is followed: empty, but not complete, so it can be told from a
  // cluster that has no such objects.
  const unknown: KubernetesListing<KubernetesResources[Name]> = { objects: [], isComplete: false };
  return readable(unknown, set => subscribeKubernetesResources(resource, set));
}

/** Tells what there is of a resource in the current context and namespace, whenever that changes. */
function subscribeKubernetesResources<Name extends KubernetesResourceName>(
  resource: Name,
  callback: (listing: KubernetesListing<KubernetesResources[Name]>) => void,
): () => void {
  // It has to be callable from the start, since the subscription's callback calls it on its first
  // run, too.
  let stop = (): void => {};
  const unsubscribe = kubernetesScope.subscribe(scope => {
    stop();
    stop = (): void => {};
    // The objects of the former scope go at once, before the new one has answered, so they never
    // appear under the wrong context.
    callback({ scope, objects: [], isComplete: false });
    if (scope) stop = follow(scope);
  });

  function follow(scope: KubernetesScope): () => void {
    // A changed object keeps its place, as a map does when a known key is set again.
    const known = new Map<string | undefined, KubernetesResources[Name]>();
    let isComplete = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const publish = (): void => {
      clearTimeout(timer);
      timer = undefined;
      callback({ scope, objects: [...known.values()], isComplete });
    };
    const end = openCancellable(
      ({ complete, changed, removed }: ResourceChanges) => {
        // Asked before the part is applied: the first objects are then shown without a pause.
        const isFirst = known.size === 0;
        for (const uid of removed) known.delete(uid);
        const objects: KubernetesObject[] = JSON.parse(changed);
        for (const object of objects) {
          // Objects of another kind are skipped, which also gives the parsed text its type.
          if (isOf(resource, object)) known.set(object.metadata?.uid, object);
        }
        // Once complete, the listing stays so, even if a later part doesn't say it.
        isComplete ||= complete;
        // A timer that already runs is kept, so a steady stream of parts can't put off the
        // publishing beyond one pause.
        if (complete || isFirst) publish();
        else timer ??= setTimeout(publish, LISTING_PAUSE);
      },
      (listener, tokenId) => window.kubernetesFollowResources(scope, resource, listener, tokenId),
      error => console.error(`error getting ${resource}`, error),
    );
    // Without clearing the timer, a waiting publish could still bring back the old scope's objects
    // after the switch.
    return () => {
      clearTimeout(timer);
      end();
    };
  }

  return () => {
    // The scope is let go first, so that it can't start another following after the last has
    // stopped.
    unsubscribe();
    stop();
  };
}

function isOf<Name extends KubernetesResourceName>(
  resource: Name,
  object: KubernetesObject,
): object is KubernetesResources[Name] {
  return object.kind === kubernetesKinds[resource].kind;
}
