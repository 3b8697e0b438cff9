/*
 * Finds the container of a pod that a request means, and reads from the pod's status whether it
 * runs and how often it has restarted. The choice checks the name against the spec first and the
 * status afterwards. Without a status entry a container counts as running, with no restarts.
 */
import { ClusterFailure } from './ClusterFailure.ts';
import type { ClusterObject } from './ClusterObjects.ts';

export interface PodContainer {
  pod: ClusterObject;
  container: string;
}

interface ContainerStatus {
  name: string;
  restartCount?: number;
  state?: { waiting?: { reason?: string }; terminated?: object };
}

/** The container that a request for a pod means; refused as a cluster does when there is none, or it doesn't run yet. */
export function choosePodContainer(pod: ClusterObject, name: string | null): PodContainer {
  const refuse = (message: string): never => {
    throw new ClusterFailure(400, 'BadRequest', message);
  };
  const containers = (pod.spec?.containers as { name: string }[] | undefined) ?? [];
  const names = containers.map(container => container.name);
  // An empty name counts as none. A pod without containers leaves '' here, which the check of the
  // names below refuses.
  const container = name || names[0] || '';
  if (!name && names.length > 1) {
    refuse(
      `a container name must be specified for pod ${pod.metadata.name}, choose one of: [${names.join(' ')}]`,
    );
  }
  if (!names.includes(container)) refuse(`container ${container} is not valid for pod ${pod.metadata.name}`);
  const status = statusOf({ pod, container });
  const waiting = status?.state?.waiting;
  // Waiting alone is no reason to refuse: with a restartCount of 2 there were earlier runs to ask
  // about, with 0 or none there was nothing yet.
  if (waiting && !status.restartCount) {
    refuse(`container "${container}" in pod "${pod.metadata.name}" is waiting to start: ${waiting.reason}`);
  }
  return { pod, container };
}

/** Also when nobody has said what it does. */
export function isRunning(container: PodContainer): boolean {
  const state = statusOf(container)?.state;
  return !state?.waiting && !state?.terminated;
}

export const countRestarts = (container: PodContainer): number => statusOf(container)?.restartCount ?? 0;

function statusOf({ pod, container }: PodContainer): ContainerStatus | undefined {
  const statuses = pod.status?.containerStatuses as ContainerStatus[] | undefined;
  return statuses?.find(({ name }) => name === container);
}
