/** Says whose network a container uses, where it has none of its own. */
interface NetworkUser {
  engineId: string;
  id: string;
  /** Each begins with a slash. */
  names: readonly string[];
  networkMode?: string;
}

/**
 * Makes the operation wait for the container whose network the given one uses, if that is among them. Others don't wait. Of
 * those that use each other's, one goes first: Docker's engine hangs when it is asked to start them at once.
 */
export function inTurns<Container extends NetworkUser>(
  containers: readonly Container[],
  operation: (container: Container) => Promise<void>,
): (container: Container) => Promise<void> {
  const turns = new Map<Container, Promise<void>>();
  const run = (container: Container): Promise<void> => {
    const known = turns.get(container);
    if (known) return known;
    // For one that is needed here, and needs this one itself.
    turns.set(container, Promise.resolve());
    const needed = findNeeded(containers, container);
    const turn = Promise.allSettled([needed && run(needed)]).then(() => operation(container));
    turns.set(container, turn);
    return turn;
  };
  return run;
}

function findNeeded<Container extends NetworkUser>(
  containers: readonly Container[],
  { engineId, networkMode = '' }: NetworkUser,
): Container | undefined {
  // Engines keep the id, or the name where there was no such container yet.
  const [, needed] = /^container:(.+)/.exec(networkMode) ?? [];
  if (!needed) return undefined;
  return containers.find(
    other => other.engineId === engineId && (other.id === needed || other.names.includes(`/${needed}`)),
  );
}
