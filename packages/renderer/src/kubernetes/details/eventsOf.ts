import type { CoreV1Event } from '@kubernetes/client-node';
import { derived, type Readable } from 'svelte/store';
import { kubernetesResources } from '../kubernetesResources.ts';

/** What the cluster has noted about an object, under any of its uids, for as long as somebody subscribes. */
export function eventsOf(uids: readonly string[]): Readable<readonly CoreV1Event[]> {
  return derived(kubernetesResources.events, ({ objects }) =>
    objects.filter(({ involvedObject }) => uids.includes(involvedObject.uid ?? '')),
  );
}
