import { type EngineList, findSilentEngines } from './findSilentEngines.ts';
import { getStartedConnections } from './getStartedConnections.ts';

/**
 * Leaves a page when its engine itself has said since it was opened that what the page shows is gone; without an engine named,
 * when all have. The returned function lets it stay.
 */
export function leaveWhenAbsent(
  list: EngineList,
  engineId: string | undefined,
  opened: number,
  leave: () => void,
): () => void {
  let isCurrent = true;
  const confirm = async (): Promise<void> => {
    const silent = await findSilentEngines(list, opened);
    if (silent.some(engine => engineId === undefined || engine.engineId === engineId)) return;
    // One that has just stopped is not silent, and the page may not have heard of it yet.
    const started = getStartedConnections(await window.getProviderInfos(), engineId);
    // A record that has come in the meantime has ended this already.
    if (isCurrent && started.length > 0) leave();
  };
  confirm().catch((error: unknown) => console.warn(`Unable to find out which ${list.name} there are`, error));
  return () => {
    isCurrent = false;
  };
}
