/**
 * Opens a stream of the main process that a cancellation token ends, until the returned function is called: from then on the
 * callback gets nothing.
 */
export function openCancellable<Payload extends readonly unknown[]>(
  callback: (...payload: Payload) => void,
  open: (callback: (...payload: Payload) => void, tokenId: number) => Promise<unknown>,
  onError: (error: unknown) => void,
): () => void {
  let isEnded = false;
  let tokenId: number | undefined;

  const start = async (): Promise<void> => {
    tokenId = await window.getCancellableTokenSource();
    if (isEnded) return cancel();
    await open((...payload) => {
      if (!isEnded) callback(...payload);
    }, tokenId);
  };

  const cancel = async (): Promise<void> => {
    if (tokenId !== undefined) await window.cancelToken(tokenId);
  };

  start().catch(onError);
  return () => {
    isEnded = true;
    cancel().catch(onError);
  };
}
