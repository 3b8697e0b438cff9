/*
 * Groups twice: containers by port and protocol, then ports by the joined names of their
 * containers, which gives one line for each group. Maps and sets keep insertion order, so the same
 * containers always join to the same key, whatever order they list their ports in.
 */
import type { PodCreation } from './podCreationHolder.ts';

type PodContainer = PodCreation['containers'][number];

/**
 * Says which containers listen on the same port, as those of one pod can't: a line for all ports that the same containers
 * share.
 */
export function describePortConflicts(containers: readonly PodContainer[]): string {
  const listeners = new Map<string, { port: number; containers: Set<PodContainer> }>();
  for (const container of containers) {
    for (const { PrivatePort: port, Type } of container.ports) {
      const key = `${port}/${Type}`;
      const listener = listeners.get(key) ?? { port, containers: new Set() };
      listeners.set(key, listener);
      listener.containers.add(container);
    }
  }
  const portsByNames = new Map<string, Set<number>>();
  for (const { port, containers: sharing } of listeners.values()) {
    // The set counts a container once even if it publishes a port twice. The check also gives
    // joinNames the two names that it needs.
    if (sharing.size < 2) continue;
    const names = joinNames([...sharing].map(({ name }) => name));
    portsByNames.set(names, (portsByNames.get(names) ?? new Set()).add(port));
  }
  return [...portsByNames]
    .map(
      ([names, ports]) =>
        `Containers ${names} use same ${ports.size > 1 ? 'ports' : 'port'} ${[...ports].join(', ')}\n`,
    )
    .join('');
}

function joinNames(names: string[]): string {
  return `${names.slice(0, -1).join(' , ')} and ${names.at(-1)}`;
}
