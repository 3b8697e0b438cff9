import type { ContainerInfoUI } from './ContainerInfoUI.ts';

/** A paused container can't be started: it goes on. */
export function startContainer({ state, engineId, id }: ContainerInfoUI): Promise<void> {
  return state === 'PAUSED' ? window.unpauseContainer(engineId, id) : window.startContainer(engineId, id);
}
