import type { CoreV1Event } from '@kubernetes/client-node';
import { derived, type Readable } from 'svelte/store';
import { kubernetesResources } from '../kubernetesResources.ts';

/**
 * What the cluster has noted about an object, under any of its uids, for as long as somebody subscribes; nothing until it has
 * told.
 */
export function eventsOf(uids: readonly string[]): Readable<readonly CoreV1Event[] | undefined> {
  return derived(kubernetesResources.events, ({ objects, isComplete }) => {
    const events = objects.filter(({ involvedObject }) => uids.includes(involvedObject.uid ?? ''));
    return isComplete || events.length > 0 ? events : undefined;
  });
}
