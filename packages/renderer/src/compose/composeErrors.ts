import { SvelteMap } from 'svelte/reactivity';
import type { ComposeInfoUI } from './ComposeInfoUI.ts';

type Group = Pick<ComposeInfoUI, 'name' | 'engineId'>;

/** Why the last action with a group failed: it says nothing of the single containers. */
const errors = new SvelteMap<string, string>();

const keyOf = ({ name, engineId }: Group): string => JSON.stringify([engineId, name]);

export function getComposeError(group: Group): string | undefined {
  return errors.get(keyOf(group));
}

export function setComposeError(group: Group, error: string): void {
  errors.set(keyOf(group), error);
}

export function clearComposeError(group: Group): void {
  errors.delete(keyOf(group));
}
