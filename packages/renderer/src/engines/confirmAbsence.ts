import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';

/**
 * Makes sure that what a list lacks isn't there: an engine that has just started, or stumbles, is missing in the list with
 * all that it has. Fails when an engine doesn't answer.
 */
export async function confirmAbsence(
  connections: readonly ContainerConnectionRef[],
  reload: () => Promise<void>,
): Promise<void> {
  await Promise.all(connections.map(connection => window.pingContainerEngine(connection)));
  await reload();
}
