import { isOneOff } from '@velkor-desktop/core-api/isOneOff';
import type { ContainerInfoUI } from '../containers/ContainerInfoUI.ts';
import type { ComposeInfoUI } from './ComposeInfoUI.ts';

/** A compose project on one engine, as its containers tell it. */
export function createComposeInfo(
  name: string,
  engineId: string,
  containers: ContainerInfoUI[],
): ComposeInfoUI {
  // One container with an action under way stands for the group.
  const busy = containers.find(({ actionInProgress }) => actionInProgress);
  // That of containers that have changed since, or were made anew, is of no account any more.
  const isFailed = containers.every(({ groupError, labels }) => groupError || isOneOff(labels));
  const isRunning = containers.length > 0 && containers.every(({ state }) => state === 'RUNNING');
  return {
    name,
    engineId,
    engineType: containers[0]?.engineType ?? 'velkor',
    containers,
    status: busy?.state ?? (isRunning ? 'RUNNING' : 'STOPPED'),
    actionInProgress: busy !== undefined,
    actionError: isFailed ? containers.find(({ groupError }) => groupError)?.groupError : undefined,
  };
}
