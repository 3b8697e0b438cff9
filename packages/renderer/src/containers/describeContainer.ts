import { get } from 'svelte/store';
import { nameWithEngine } from '../engines/nameWithEngine.ts';
import type { ContainerInfoUI } from './ContainerInfoUI.ts';
import { containersInfos } from './containersInfos.ts';

/** What questions call a container. The name in the lists lacks the project, and several may have an `api-1`. */
export function describeContainer({ id, name, names, engineId }: ContainerInfoUI): string {
  const isShared = get(containersInfos).some(
    other => other.name === name && other.engineId === engineId && other.id !== id,
  );
  return nameWithEngine((isShared && names[0]?.replace(/^\//, '')) || name, engineId);
}
