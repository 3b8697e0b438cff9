/*
 * Looks for the search as one piece of text, whatever its case, in name and description; an empty
 * search keeps everything.
 */
import type { CombinedExtensionInfoUI } from './CombinedExtensionInfoUI.ts';

export function filterInstalledExtensions(
  extensions: readonly CombinedExtensionInfoUI[],
  searchTerm: string,
): CombinedExtensionInfoUI[] {
  const term = searchTerm.toLowerCase();
  return extensions.filter(({ displayName, description }) =>
    `${displayName} ${description}`.toLowerCase().includes(term),
  );
}
