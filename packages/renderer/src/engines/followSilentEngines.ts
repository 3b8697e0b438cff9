import type { EngineListKind, SilentEngine } from '@velkor-desktop/core-api/engine-info';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { confirmAbsence } from './confirmAbsence.ts';

/** After so long an engine that doesn't answer is asked again. */
const PATIENCE = 2500;

/**
 * Asks the engines of an empty list until they confirm that they have nothing. The callback gets those that don't; none
 * once the list is right. The returned function ends it.
 */
export function followSilentEngines(
  kind: EngineListKind,
  getConnections: () => readonly ProviderContainerConnectionInfo[],
  reload: () => Promise<void>,
  callback: (engines: readonly SilentEngine[]) => void,
): () => void {
  let timer: ReturnType<typeof setTimeout>;
  let isCurrent = true;

  const ask = async (isFirst: boolean): Promise<void> => {
    const connections = getConnections();
    const isConfirmed = await isAbsenceConfirmed(connections);
    const silent = await window.findSilentEngines(kind);
    if (!isCurrent) return;
    const engines =
      isConfirmed || silent.length > 0
        ? silent
        : connections.map(({ displayName }) => ({ name: displayName }));
    // Many an engine only stumbles.
    if (engines.length === 0 || !isFirst) callback(engines);
    if (engines.length > 0) timer = setTimeout(() => void ask(false), PATIENCE);
  };

  /** An engine that hangs doesn't even say that it fails. */
  const isAbsenceConfirmed = (connections: readonly ProviderContainerConnectionInfo[]): Promise<boolean> =>
    new Promise(resolve => {
      setTimeout(() => resolve(false), PATIENCE);
      confirmAbsence(connections, reload).then(
        () => resolve(true),
        (error: unknown) => {
          console.warn(`An engine does not list its ${kind} yet`, error);
          resolve(false);
        },
      );
    });

  void ask(true);
  return () => {
    isCurrent = false;
    clearTimeout(timer);
  };
}
