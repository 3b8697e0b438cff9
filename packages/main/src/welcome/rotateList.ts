/** The same elements, beginning with the one at the offset. Offsets below 0 count from the end. */
export function rotateList<T>(list: readonly T[], offset: number): readonly T[] {
  const start = offset % list.length || 0;
  return [...list.slice(start), ...list.slice(0, start)];
}
