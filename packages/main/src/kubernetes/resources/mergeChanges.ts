import { isDeepStrictEqual } from 'node:util';
import { type Fields, isFields } from './createMergePatch.ts';
import {
  areAllKnown,
  indexEntries,
  mapVersions,
  mergeOrder,
  type Parts,
  type Versions,
} from './objectParts.ts';

/** What two have changed, each in another way. */
export interface EditConflict {
  /** Such as `spec.containers[main].image`. */
  path: string;
  /** What it is now; nothing when it was taken away. */
  current: unknown;
}

/**
 * A three-way merge: does to an object what was done to an earlier version of it, and keeps what others have changed since.
 * Where that is the same, there is a conflict, and it stays as it is now.
 */
export function mergeChanges(...versions: Versions<Fields>): { merged: Fields; conflicts: EditConflict[] } {
  const conflicts: EditConflict[] = [];

  const merge = (path: string, name: string, [before, after, current]: Versions<unknown>): unknown => {
    if (isDeepStrictEqual(before, after) || isDeepStrictEqual(after, current)) return current;
    if (isDeepStrictEqual(before, current)) return after;
    if (isFields(before ?? {}) && isFields(after) && isFields(current)) {
      return mergeFields(`${path}.`, [before ?? {}, after, current]);
    }
    const lists = mapVersions([before ?? [], after, current], list => indexEntries(name, list));
    if (areAllKnown(lists)) return [...mergeParts(key => `${path}[${key}]`, lists).values()];
    conflicts.push({ path, current });
    return current;
  };

  const mergeFields = (path: string, fields: Versions<object>): Fields => {
    const parts = mapVersions(fields, each => new Map(Object.entries(each)));
    return Object.fromEntries(mergeParts(name => path + name, parts));
  };

  const mergeParts = (locate: (name: string) => string, parts: Versions<Parts>): Parts => {
    const merged = new Map<string, unknown>();
    for (const name of mergeOrder(parts)) {
      const value = merge(
        locate(name),
        name,
        mapVersions(parts, each => each.get(name)),
      );
      if (value !== undefined) merged.set(name, value);
    }
    return merged;
  };

  return { merged: mergeFields('', versions), conflicts };
}
