import type { EngineListKind } from '@velkor-desktop/core-api/engine-info';
import { getStartedConnections } from './getStartedConnections.ts';

/** A store of what engines have. */
export interface EngineList {
  readonly name: EngineListKind;
  reload(): Promise<void>;
}

/**
 * Leaves a page when its engine itself says that what the page shows is gone; without an engine named, when all say so. The
 * returned function lets it stay.
 */
export function leaveWhenAbsent(
  { name, reload }: EngineList,
  engineId: string | undefined,
  leave: () => void,
): () => void {
  let isCurrent = true;
  const confirm = async (): Promise<void> => {
    await reload();
    const silent = await window.findSilentEngines(name);
    if (silent.some(engine => engineId === undefined || engine.engineId === engineId)) return;
    // One that has just stopped is not silent, and the page may not have heard of it yet.
    const started = getStartedConnections(await window.getProviderInfos(), engineId);
    // A record that has come in the meantime has ended this already.
    if (isCurrent && started.length > 0) leave();
  };
  confirm().catch((error: unknown) => console.warn(`Unable to find out which ${name} there are`, error));
  return () => {
    isCurrent = false;
  };
}
