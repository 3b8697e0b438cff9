import type { ContainerLogsOptions } from '@velkor-desktop/core-api/bridge/containers';

/**
 * Follows a container's log, until the returned function is called: then nothing more arrives, and the engine ends the
 * stream.
 */
export function followContainerLog({
  callback,
  ...options
}: Omit<ContainerLogsOptions, 'cancellableTokenId'>): () => void {
  const { containerId } = options;
  let isEnded = false;
  let tokenId: number | undefined;

  const report = (error: unknown): void =>
    console.error(`Error fetching container logs ${containerId}`, error);

  const open = async (): Promise<void> => {
    tokenId = await window.getCancellableTokenSource();
    if (isEnded) return cancel();
    await window.logsContainer({
      ...options,
      cancellableTokenId: tokenId,
      callback: (event, text) => {
        if (!isEnded) callback(event, text);
      },
    });
  };

  const cancel = async (): Promise<void> => {
    if (tokenId !== undefined) await window.cancelToken(tokenId);
  };

  open().catch(report);
  return () => {
    isEnded = true;
    cancel().catch(report);
  };
}
