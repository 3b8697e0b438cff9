/** The next position in a list, or with a step of -1 the one before; from either end on to the other. */
export function stepInList(position: number, step: 1 | -1, count: number): number {
  const next = step === 1 ? position + 1 : Math.min(position, count) - 1;
  if (next >= count) return 0;
  return next < 0 ? count - 1 : next;
}
