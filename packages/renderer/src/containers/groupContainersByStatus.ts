/** The states of engines' containers and of those in a cluster. */
const containerStatusOrder = [
  'running',
  'created',
  'paused',
  'waiting',
  'degraded',
  'exited',
  'stopped',
  'terminated',
  'dead',
];

/** The containers of each status that there is, in lower case; statuses of other names come last. */
export function groupContainersByStatus<Container extends { Status: string }>(
  containers: readonly Container[],
): [status: string, containers: Container[]][] {
  const groups = new Map<string, Container[]>(containerStatusOrder.map(status => [status, []]));
  for (const container of containers) {
    const status = container.Status.toLowerCase();
    const group = groups.get(status);
    if (group) group.push(container);
    else groups.set(status, [container]);
  }
  return [...groups].filter(([, group]) => group.length > 0);
}
