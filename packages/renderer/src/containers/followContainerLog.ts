import type { ContainerLogsOptions } from '@velkor-desktop/core-api/bridge/containers';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { openCancellable } from '../stores/openCancellable.ts';

/** Follows a container's log, until the returned function is called: then the engine ends the stream. */
export function followContainerLog({
  callback,
  ...options
}: Omit<ContainerLogsOptions, 'cancellableTokenId'>): () => void {
  return openCancellable(
    callback,
    (listener, cancellableTokenId) =>
      window.logsContainer({ ...options, cancellableTokenId, callback: listener }),
    error => {
      console.error(`Error fetching container logs ${options.containerId}`, error);
      callback('error', `Unable to read the log: ${messageOf(error)}`);
    },
  );
}
