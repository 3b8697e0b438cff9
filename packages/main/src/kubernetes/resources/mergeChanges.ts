import { isDeepStrictEqual } from 'node:util';
import { type Fields, isFields } from './createMergePatch.ts';

/** By which fields the API tells the entries of these lists apart. Every other list is one value. */
const MERGE_KEYS: Readonly<Record<string, readonly string[]>> = {
  containers: ['name'],
  env: ['name'],
  ephemeralContainers: ['name'],
  hostAliases: ['ip'],
  imagePullSecrets: ['name'],
  initContainers: ['name'],
  ownerReferences: ['uid'],
  // Those of containers, and those of services.
  ports: ['containerPort', 'port', 'protocol'],
  resourceClaims: ['name'],
  schedulingGates: ['name'],
  secrets: ['name'],
  topologySpreadConstraints: ['topologyKey', 'whenUnsatisfiable'],
  volumeDevices: ['devicePath'],
  volumeMounts: ['mountPath'],
  volumes: ['name'],
};

/** The fields of an object by their names, or the entries of a list by their keys. */
type Parts = ReadonlyMap<string, unknown>;

/** What one has begun with, what he has made of it, and what others have made of it. */
type Versions<Value> = readonly [before: Value, after: Value, current: Value];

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

function mapVersions<Value, Result>(
  [before, after, current]: Versions<Value>,
  map: (version: Value) => Result,
): Versions<Result> {
  return [map(before), map(after), map(current)];
}

const areAllKnown = (lists: Versions<Parts | undefined>): lists is Versions<Parts> =>
  !lists.includes(undefined);

/** Nothing for a list that is one value, or whose entries can't be told apart. */
function indexEntries(name: string, list: unknown): Parts | undefined {
  const keys = MERGE_KEYS[name];
  if (!keys || !Array.isArray(list)) return undefined;
  const entries = new Map<string, unknown>();
  for (const entry of list) {
    const key = isFields(entry) ? keys.flatMap(field => entry[field] ?? []).join('/') : '';
    if (key) entries.set(key, entry);
  }
  return entries.size === list.length ? entries : undefined;
}

/** The current order, unless the other was made on purpose. What only one of them has stays behind what it follows there. */
function mergeOrder([before, after, current]: Versions<Parts>): string[] {
  const former = [...before.keys()].filter(name => after.has(name));
  const wanted = [...after.keys()].filter(name => before.has(name));
  const [leading, other] = isDeepStrictEqual(former, wanted) ? [current, after] : [after, current];
  const names = [...leading.keys()];
  let last = -1;
  for (const name of other.keys()) {
    const index = names.indexOf(name);
    if (index < 0) names.splice(last + 1, 0, name);
    last = index < 0 ? last + 1 : index;
  }
  return names;
}
