import { isPlaceholder } from './isPlaceholder.ts';

/** Fails with words for the user where this build has no address. */
export function refusePlaceholder(address: string): void {
  if (!isPlaceholder(address)) return;
  throw new Error(`This build of Velkor Desktop has no address for this: ${address} is a placeholder`);
}
