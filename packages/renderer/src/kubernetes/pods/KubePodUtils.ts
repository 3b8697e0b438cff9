import type { V1ContainerState, V1ContainerStatus, V1Pod } from '@kubernetes/client-node';
import { listPodContainers } from '@velkor-desktop/core-api/listPodContainers';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

/** The names are those of the engines' containers, since the same cells show both. */
interface PodContainer {
  Id: string;
  Names: string;
  Status: string;
}

interface PodDetails extends KindDetails {
  containers: readonly PodContainer[];
  /** The containers that only prepare the pod, and those that somebody has added to look into it. */
  helpers: readonly PodContainer[];
  node?: string;
}

export type PodUI = KubernetesRow & PodDetails;

const STATES = ['running', 'terminated', 'waiting'] as const;

export function getPodUI(pod: V1Pod): PodDetails {
  const { spec, status } = pod;
  const describe = ({ containerID = '', name, state }: V1ContainerStatus): PodContainer => ({
    Id: containerID,
    Names: name,
    // It has done its work, or was no longer needed for it.
    Status: status?.phase === 'Succeeded' ? 'stopped' : toContainerStatus(state),
  });
  const { containers, helpers } = getContainerStatuses(pod);
  return {
    status: status?.phase?.toUpperCase() ?? '',
    containers: containers.map(describe),
    helpers: helpers.map(describe),
    node: spec?.nodeName,
  };
}

export function getContainerStatuses({
  spec,
  status = {},
}: V1Pod): Record<'containers' | 'helpers', V1ContainerStatus[]> {
  const { containerStatuses = [], initContainerStatuses = [], ephemeralContainerStatuses = [] } = status;
  const names = listPodContainers(spec).map(({ name }) => name);
  const isSidecar = ({ name }: V1ContainerStatus): boolean => names.includes(name);
  return {
    containers: [...containerStatuses, ...initContainerStatuses.filter(isSidecar)],
    helpers: [...initContainerStatuses.filter(known => !isSidecar(known)), ...ephemeralContainerStatuses],
  };
}

const toContainerStatus = (state: V1ContainerState = {}): string =>
  STATES.find(candidate => state[candidate]) ?? 'unknown';
