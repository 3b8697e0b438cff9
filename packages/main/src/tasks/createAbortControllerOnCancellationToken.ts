import type { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';

/** An abort controller that the page's token aborts; none without a token's id. */
export function createAbortControllerOnCancellationToken(
  cancellationTokenRegistry: CancellationTokenRegistry,
  tokenId: number | undefined,
): AbortController | undefined {
  if (tokenId === undefined) return undefined;
  const abortController = new AbortController();
  const source = cancellationTokenRegistry.getCancellationTokenSource(tokenId);
  source?.token.onCancellationRequested(() => abortController.abort());
  return abortController;
}
