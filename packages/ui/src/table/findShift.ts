/** Whether a move can be seen. Zoomed pages and larger letters give rows places between two pixels. */
export const isMove = (distance: number): boolean => Math.abs(distance) > 2;

/**
 * How far most of what is in view moves, since something has come or gone above it. Nothing when the first one stays, or each
 * goes its own way, as in a list that is sorted anew.
 */
export function findShift(moves: readonly number[], count: number): number {
  const middle = moves.toSorted((one, other) => one - other)[Math.floor(moves.length / 2)] ?? 0;
  const isShared = 2 * moves.filter(move => !isMove(move - middle)).length > count;
  return isShared && isMove(moves[0] ?? 0) ? middle : 0;
}
