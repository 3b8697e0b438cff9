/*
 * Keeps terminal screens in memory so that a container's tab can show its former one again. Saving
 * replaces the container's earlier entry, and a subscription to the container list drops entries
 * whose container has gone.
 */
import { get, writable } from 'svelte/store';
import { containersInfos } from '../stores/containersInfos.ts';

/** What a container's terminal showed when its tab was left. */
export interface ContainerTerminal {
  engineId: string;
  containerId: string;
  /** The serialized screen. */
  terminal: string;
  /** The shell's id. */
  callbackId?: number;
}

export const containerTerminals = writable<ContainerTerminal[]>([]);

// Runs at once with the present list and again after each change; an empty list therefore clears
// all saved terminals.
containersInfos.subscribe(containers =>
  containerTerminals.update(terminals =>
    terminals.filter(({ engineId, containerId }) =>
      containers.some(container => container.id === containerId && container.engineId === engineId),
    ),
  ),
);

export function saveContainerTerminal(saved: ContainerTerminal): void {
  containerTerminals.update(terminals => [...terminals.filter(terminal => !isSame(terminal, saved)), saved]);
}

export function getContainerTerminal(engineId: string, containerId: string): ContainerTerminal | undefined {
  return get(containerTerminals).find(terminal => isSame(terminal, { engineId, containerId }));
}

type Identity = Pick<ContainerTerminal, 'engineId' | 'containerId'>;

/**
 * Both ids must match, here as in the filter above.
 */
function isSame(one: Identity, other: Identity): boolean {
  return one.engineId === other.engineId && one.containerId === other.containerId;
}
