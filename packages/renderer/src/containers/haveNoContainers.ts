import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';

/** Asks the engines themselves: one that has just started is there a little before the list holds its containers. */
export async function haveNoContainers(connections: readonly ContainerConnectionRef[]): Promise<boolean> {
  const lists = await Promise.all(connections.map(connection => window.listContainersFromEngine(connection)));
  return lists.every(({ length }) => length === 0);
}
