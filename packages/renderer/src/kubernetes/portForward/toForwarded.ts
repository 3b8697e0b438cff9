/*
 * Turns a row into what identifies it for forwarding, with "Pod" becoming "pod".
 */
import { WorkloadKind } from '@velkor-desktop/core-api';
import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import type { KubernetesRow } from '../KubernetesRow.ts';

/** Names a workload as those do to which ports are forwarded. */
export function toForwarded({
  kind,
  name,
  namespace = 'default',
}: KubernetesRow): Pick<ForwardConfig, 'kind' | 'name' | 'namespace'> {
  // Yields the enum's own value, so the result has the narrow type without a cast.
  const known = Object.values(WorkloadKind).find(candidate => candidate === kind.toLowerCase());
  // Kinds that the enum lacks end here, before a request is made with them.
  if (!known) throw new Error(`No port of a ${kind} can be forwarded`);
  return { kind: known, name, namespace };
}
