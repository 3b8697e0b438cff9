import { SvelteMap } from 'svelte/reactivity';
import { containersInfos } from '../containers/containersInfos.ts';
import type { ComposeInfoUI } from './ComposeInfoUI.ts';

type Group = Pick<ComposeInfoUI, 'name' | 'engineId' | 'containers'>;

/** Why the last action with a group failed, and with which containers: it says nothing of the single ones. */
const failures = new SvelteMap<string, { error: string; containerIds: string[] }>();

const keyOf = ({ name, engineId }: Group): string => JSON.stringify([engineId, name]);

// The next action counts, also one with only some of the containers.
containersInfos.subscribe(containers => {
  const busyIds = new Set(containers.filter(({ actionInProgress }) => actionInProgress).map(({ id }) => id));
  for (const [key, { containerIds }] of failures) {
    if (containerIds.some(id => busyIds.has(id))) failures.delete(key);
  }
});

export function getComposeError(group: Group): string | undefined {
  const failure = failures.get(keyOf(group));
  // The project may have been made anew since.
  return group.containers.some(({ id }) => failure?.containerIds.includes(id)) ? failure?.error : undefined;
}

export function setComposeError(group: Group, error: string): void {
  failures.set(keyOf(group), { error, containerIds: group.containers.map(({ id }) => id) });
}

export function clearComposeError(group: Group): void {
  failures.delete(keyOf(group));
}
