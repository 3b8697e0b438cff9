import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import { confirmAbsence } from './confirmAbsence.ts';

/** Leaves a page when its engine itself says that what the page shows is gone. The returned function lets it stay. */
export function leaveWhenAbsent(
  connections: readonly ContainerConnectionRef[],
  reload: () => Promise<void>,
  leave: () => void,
): () => void {
  let isCurrent = true;
  if (connections.length > 0) {
    confirmAbsence(connections, reload).then(
      () => {
        // A record that has come in the meantime has ended this already.
        if (isCurrent) leave();
      },
      (error: unknown) => console.warn('An engine does not tell yet what it has', error),
    );
  }
  return () => {
    isCurrent = false;
  };
}
