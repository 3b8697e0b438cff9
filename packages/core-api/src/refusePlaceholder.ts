import { isPlaceholder } from './isPlaceholder.ts';

/** Fails with words for the user where this build has no address. */
export function refusePlaceholder(address: string): void {
  if (!isPlaceholder(address)) return;
  // The query may be a whole text, such as that of a prepared issue.
  const [page] = address.split('?', 1);
  throw new Error(`This build of Velkor Desktop has no address for this: ${page} is a placeholder`);
}
