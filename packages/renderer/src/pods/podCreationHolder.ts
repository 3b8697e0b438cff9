import { writable } from 'svelte/store';
import type { ContainerInfoUI } from '../containers/ContainerInfoUI.ts';

/** Of which containers a pod is to be made. */
export interface PodCreation {
  name: string;
  containers: Pick<ContainerInfoUI, 'id' | 'name' | 'engineId' | 'ports'>[];
}

/** What the containers list hands to the form that makes the pod. */
export const podCreationHolder = writable<PodCreation | undefined>();
