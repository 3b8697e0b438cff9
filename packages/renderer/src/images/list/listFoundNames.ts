import type { ImageInfoUI } from '../ImageInfoUI.ts';

/**
 * An image is found by any of its names. Of one that was, only the names with the searched text are listed: who then selects
 * all rows doesn't mean the others.
 */
export function listFoundNames(rows: readonly ImageInfoUI[], searchTerm: string): readonly ImageInfoUI[] {
  const text = searchTerm.toLowerCase();
  if (!text) return rows;
  const isFound = ({ name, tag }: ImageInfoUI): boolean => `${name}:${tag}`.toLowerCase().includes(text);
  const identify = ({ engineId, id }: ImageInfoUI): string => `${engineId}:${id}`;
  const foundByName = new Set(rows.filter(isFound).map(identify));
  return rows.filter(row => isFound(row) || !foundByName.has(identify(row)));
}
