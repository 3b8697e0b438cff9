import type { EngineListKind, SilentEngine } from '@velkor-desktop/core-api/engine-info';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';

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
    const unanswered = await listUnanswered();
    const silent = await window.findSilentEngines(kind);
    if (!isCurrent) return;
    const engines = silent.length > 0 ? silent : unanswered.map(({ displayName }) => ({ name: displayName }));
    // Many an engine only stumbles.
    if (engines.length === 0 || !isFirst) callback(engines);
    if (engines.length > 0) timer = setTimeout(() => void ask(false), PATIENCE);
  };

  /** An engine that has just started, or stumbles, is missing in the list with all that it has. */
  const listUnanswered = async (): Promise<readonly ProviderContainerConnectionInfo[]> => {
    const connections = getConnections();
    const answers = await Promise.all(
      connections.map(connection => succeedsSoon(window.pingContainerEngine(connection))),
    );
    const unanswered = connections.filter((_, index) => !answers[index]);
    if (unanswered.length > 0) return unanswered;
    return (await succeedsSoon(reload())) ? [] : connections;
  };

  void ask(true);
  return () => {
    isCurrent = false;
    clearTimeout(timer);
  };
}

/** An engine that hangs doesn't even say that it fails. */
function succeedsSoon(answer: Promise<unknown>): Promise<boolean> {
  return new Promise(resolve => {
    setTimeout(() => resolve(false), PATIENCE);
    answer.then(
      () => resolve(true),
      (error: unknown) => {
        console.warn('An engine does not list what it has yet', error);
        resolve(false);
      },
    );
  });
}
