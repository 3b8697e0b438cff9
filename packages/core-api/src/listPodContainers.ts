import type { V1Container, V1PodSpec } from '@kubernetes/client-node';

/** The containers that a pod is there for, with its sidecars, which a cluster has among those that only prepare it. */
export function listPodContainers({
  containers = [],
  initContainers = [],
}: Partial<V1PodSpec> = {}): V1Container[] {
  return [...containers, ...initContainers.filter(({ restartPolicy }) => restartPolicy === 'Always')];
}
