import type { PodInfoUI } from './PodInfoUI.ts';

/** Starts a pod as far as its containers need it: wakes the paused ones, then starts those that don't run. */
export async function startPodContainers({
  engineId,
  id,
  containers,
}: Pick<PodInfoUI, 'engineId' | 'id' | 'containers'>): Promise<void> {
  const statuses = containers.map(({ Status }) => Status.toLowerCase());
  if (statuses.includes('paused')) await window.unpausePod(engineId, id);
  if (statuses.some(status => status === 'exited' || status === 'created'))
    await window.startPod(engineId, id);
}
