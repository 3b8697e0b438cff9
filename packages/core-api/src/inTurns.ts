import type { ContainerInspectInfo } from './container-info.ts';

interface Listed {
  engineId: string;
  id: string;
  /** Each begins with a slash. */
  names: readonly string[];
}

/**
 * Makes the operation wait for the container whose network the given one uses, if that is among them. Others don't wait. Of
 * those that use each other's, one goes first: Docker's engine hangs when it is asked to start them at once.
 *
 * @param inspect tells whose network it is, which not every engine's list does
 */
export function inTurns<Container extends Listed>(
  containers: readonly Container[],
  inspect: (engineId: string, id: string) => Promise<Pick<ContainerInspectInfo, 'HostConfig'>>,
  operation: (container: Container) => Promise<void>,
): (container: Container) => Promise<void> {
  const turns = new Map<Container, Promise<void>>();
  const waiting = new Map<Container, Container>();

  const take = async (container: Container): Promise<void> => {
    const { engineId, id } = container;
    // Why one can't be inspected, the operation will say.
    const { HostConfig } = await inspect(engineId, id).catch(() => ({ HostConfig: undefined }));
    const needed = findNeeded(containers, engineId, HostConfig?.NetworkMode ?? '');
    // One that waits for this one, if only through others, is not waited for.
    let last = needed;
    while (last && last !== container) last = waiting.get(last);
    if (needed && !last) {
      waiting.set(container, needed);
      await Promise.allSettled([run(needed)]);
    }
    await operation(container);
  };
  const run = (container: Container): Promise<void> => {
    const turn = turns.get(container) ?? take(container);
    turns.set(container, turn);
    return turn;
  };
  return run;
}

function findNeeded<Container extends Listed>(
  containers: readonly Container[],
  engineId: string,
  networkMode: string,
): Container | undefined {
  // Engines keep the id, or the name where there was no such container yet.
  const [, needed] = /^container:(.+)/.exec(networkMode) ?? [];
  if (!needed) return undefined;
  return containers.find(
    other => other.engineId === engineId && (other.id === needed || other.names.includes(`/${needed}`)),
  );
}
