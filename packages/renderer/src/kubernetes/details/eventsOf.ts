import type { CoreV1Event } from '@kubernetes/client-node';
import type { KubernetesListing } from '../kubernetesResources.ts';

/** What the cluster has noted about an object, under any of its uids; nothing until it has told. */
export function eventsOf(
  { objects, isComplete }: KubernetesListing<CoreV1Event>,
  uids: readonly string[],
): readonly CoreV1Event[] | undefined {
  const events = objects.filter(({ involvedObject }) => uids.includes(involvedObject.uid ?? ''));
  return isComplete || events.length > 0 ? events : undefined;
}
