import type { ContainerInspectInfo } from './container-info.ts';
import { findNeededContainers, type ListedContainer } from './findNeededContainers.ts';

type Inspection = Pick<ContainerInspectInfo, 'HostConfig' | 'State'>;

/** By the conditions of compose files: whether a container that runs is yet to meet them. */
const OPEN = new Map<string, (state: Inspection['State']) => boolean>([
  ['service_healthy', ({ Health }) => Health?.Status === 'starting'],
  ['service_completed_successfully', () => true],
]);
/** Then what waits goes on all the same. */
const PATIENCE = 60_000;
const PAUSE = 500;

/**
 * Makes the operation wait for the containers that the given one needs, if they are among them. Others don't wait. Of those that
 * need each other, one goes first: Docker's engine hangs when it is asked to start them at once.
 *
 * @param inspect tells whose network, say, a container uses, which not every engine's list does
 */
export function inTurns<Container extends ListedContainer>(
  containers: readonly Container[],
  inspect: (engineId: string, id: string) => Promise<Inspection>,
  operation: (container: Container) => Promise<void>,
): (container: Container) => Promise<void> {
  const turns = new Map<Container, Promise<void>>();
  const waiting = new Map<Container, readonly Container[]>();

  /** Also if only through others. */
  const waitsFor = (container: Container, other: Container): boolean => {
    const reached = new Set([container]);
    for (const one of reached) for (const next of waiting.get(one) ?? []) reached.add(next);
    return reached.has(other);
  };
  const take = async (container: Container): Promise<void> => {
    const { engineId, id } = container;
    // Why one can't be inspected, the operation will say.
    const { HostConfig } = await inspect(engineId, id).catch(() => ({ HostConfig: undefined }));
    const needed = findNeededContainers(containers, container, HostConfig).filter(
      ({ container: other }) => !waitsFor(other, container),
    );
    waiting.set(
      container,
      needed.map(({ container: other }) => other),
    );
    await Promise.allSettled(
      needed.map(async ({ container: other, condition = '' }) => {
        await run(other);
        await awaitCondition(condition, () => inspect(other.engineId, other.id));
      }),
    );
    await operation(container);
  };
  const run = (container: Container): Promise<void> => {
    const turn = turns.get(container) ?? take(container);
    turns.set(container, turn);
    return turn;
  };
  return run;
}

async function awaitCondition(condition: string, look: () => Promise<Inspection>): Promise<void> {
  const isOpen = OPEN.get(condition);
  const deadline = performance.now() + PATIENCE;
  while (isOpen && performance.now() < deadline) {
    const { State } = await look();
    if (!State.Running || !isOpen(State)) return;
    await new Promise(resolve => setTimeout(resolve, PAUSE));
  }
}
