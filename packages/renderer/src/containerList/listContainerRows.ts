import {
  type ContainerGroupInfoUI,
  ContainerGroupInfoTypeUI as GroupType,
  type ListedRecord,
} from '../containers/ContainerInfoUI.ts';
import type { PodInfoUI } from '../pods/PodInfoUI.ts';

/** The rows of the containers list: groups, and containers that stand alone. */
export function listContainerRows(
  groups: readonly ContainerGroupInfoUI[],
  pods: readonly PodInfoUI[],
): ListedRecord[] {
  const podsById = new Map(pods.map(pod => [`${pod.engineId} ${pod.id}`, pod]));
  return groups.map(group => {
    const [first] = group.containers;
    if (group.type === GroupType.STANDALONE && first) return first;
    // What is being done to a pod is noted on the pod itself.
    const pod = group.type === GroupType.POD ? podsById.get(`${group.engineId} ${group.id}`) : undefined;
    if (!pod?.actionInProgress && !pod?.actionError) return group;
    const { status, actionInProgress, actionError } = pod;
    return { ...group, status, actionInProgress, actionError };
  });
}
