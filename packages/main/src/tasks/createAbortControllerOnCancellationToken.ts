import type { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';
import { createAbortController } from './createAbortController.ts';

/** An abort controller that the page's token aborts; none without a token's id. */
export function createAbortControllerOnCancellationToken(
  cancellationTokenRegistry: CancellationTokenRegistry,
  tokenId: number | undefined,
): AbortController | undefined {
  if (tokenId === undefined) return undefined;
  return createAbortController(cancellationTokenRegistry.getToken(tokenId));
}
