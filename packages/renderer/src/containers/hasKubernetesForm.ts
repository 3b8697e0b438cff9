import { ContainerGroupInfoTypeUI, type ContainerInfoUI } from './ContainerInfoUI.ts';

/** Whether the container's engine can describe it, on its own, as a Kubernetes resource. */
export function hasKubernetesForm({ engineType, groupInfo }: ContainerInfoUI): boolean {
  return engineType === 'velkor' && groupInfo.type === ContainerGroupInfoTypeUI.STANDALONE;
}
