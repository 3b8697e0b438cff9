/** By what a row is known from one load of its data to the next. */
export type RowId = string | object;

/** One object of a table. */
export interface TableRow<T> {
  object: T;
  id: RowId;
  /** There is no such object any more, but its row stays for a moment. */
  isGone?: boolean;
}

/** A top-level object with its child objects. */
export interface RowGroup<T, Child> extends TableRow<T> {
  key: string;
  children: readonly TableRow<Child>[];
}

const NONE: ReadonlySet<string> = new Set();
/** One for all rows, as there can be thousands. */
const NO_ROWS: readonly never[] = [];

/** @param getKey objects that share a key are known by themselves: new ones might be told apart wrongly */
export function groupRows<T extends object, Child extends object>(
  objects: readonly T[],
  getKey: (object: T | Child) => string,
  getChildren?: (object: T) => readonly Child[] | undefined,
): RowGroup<T, Child>[] {
  const keys = objects.map(getKey);
  const shared = getSharedKeys(keys);
  return objects.map((object, position) => {
    const key = keys[position] ?? '';
    const isShared = shared.has(key);
    const children = getChildren?.(object) ?? NO_ROWS;
    return {
      object,
      key,
      id: isShared ? object : key,
      children: children.length > 0 ? getChildRows(children, getKey, isShared ? undefined : key) : NO_ROWS,
    };
  });
}

function getChildRows<Child extends object>(
  children: readonly Child[],
  getKey: (object: Child) => string,
  parentKey: string | undefined,
): TableRow<Child>[] {
  const keys = children.map(getKey);
  const shared = getSharedKeys(keys);
  return children.map((object, position) => {
    const key = keys[position] ?? '';
    const isKnownByKey = parentKey !== undefined && !shared.has(key);
    return { object, id: isKnownByKey ? JSON.stringify([parentKey, key]) : object };
  });
}

function getSharedKeys(keys: readonly string[]): ReadonlySet<string> {
  if (new Set(keys).size === keys.length) return NONE;
  const seen = new Set<string>();
  const shared = new Set<string>();
  for (const key of keys) (seen.has(key) ? shared : seen).add(key);
  return shared;
}
