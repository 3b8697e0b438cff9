import type { AnyColumn } from './Column.svelte.ts';

/** What a column needs whose track names no length. */
const DEFAULT_LEAST = 80;

/** So much more than the least do the names get before there is room for what matters less. */
const SPARE = 48;
/** Enough for most names as a whole. */
const AMPLE = 400;

/** The pixels below which a column is of no use: the first length of its track, such as the 96 of "minmax(6rem, 1fr)". */
function leastWidth({ info }: AnyColumn<never>, rem: number): number {
  const [, length, unit] = /([\d.]+)(px|rem)/.exec(info.width ?? '') ?? [];
  return length ? Number(length) * (unit === 'rem' ? rem : 1) : DEFAULT_LEAST;
}

function getSpare({ info }: AnyColumn<never>): number {
  if (info.givesWay === 1) return 0;
  return info.givesWay === Infinity ? AMPLE : SPARE;
}

/** The columns that can be left out, in the order in which they go: of equal ones the last goes first. */
export function listDispensable<Listed extends AnyColumn<never>>(columns: readonly Listed[]): Listed[] {
  const rank = ({ info }: Listed): number => info.givesWay ?? 0;
  return columns
    .filter(column => rank(column) > 0)
    .reverse()
    .sort((first, second) => rank(second) - rank(first));
}

/** How many of the dispensable columns have to go, so that all others have room; `rem` has the pixels of one. */
export function countLacking(columns: readonly AnyColumn<never>[], room: number, rem: number): number {
  let need = columns.reduce((sum, column) => sum + leastWidth(column, rem), 0);
  const dispensable = listDispensable(columns);
  const fits = dispensable.findIndex(column => {
    if (need + getSpare(column) <= room) return true;
    need -= leastWidth(column, rem);
    return false;
  });
  return fits < 0 ? dispensable.length : fits;
}
