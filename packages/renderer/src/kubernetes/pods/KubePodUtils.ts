import type { V1ContainerState, V1Pod } from '@kubernetes/client-node';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

interface PodDetails extends KindDetails {
  /** The names are those of the engines' containers, since the same cells show both. */
  containers: readonly { Id: string; Names: string; Status: string }[];
  node?: string;
}

export type PodUI = KubernetesRow & PodDetails;

const STATES = ['running', 'terminated', 'waiting'] as const;

export function getPodUI({ spec, status }: V1Pod): PodDetails {
  return {
    status: status?.phase?.toUpperCase() ?? '',
    containers: (status?.containerStatuses ?? []).map(({ containerID = '', name, state }) => ({
      Id: containerID,
      Names: name,
      // It has done its work, or was no longer needed for it.
      Status: status?.phase === 'Succeeded' ? 'stopped' : toContainerStatus(state),
    })),
    node: spec?.nodeName,
  };
}

const toContainerStatus = (state: V1ContainerState = {}): string =>
  STATES.find(candidate => state[candidate]) ?? 'unknown';
