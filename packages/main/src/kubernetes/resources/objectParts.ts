import { isDeepStrictEqual } from 'node:util';
import { isFields } from './createMergePatch.ts';

/** By which fields the API tells the entries of these lists apart; texts are themselves. Every other list is one value. */
const MERGE_KEYS: Readonly<Record<string, readonly string[]>> = {
  containers: ['name'],
  env: ['name'],
  ephemeralContainers: ['name'],
  finalizers: [],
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
  webhooks: ['name'],
};

/** What the cluster fills in where a manifest leaves out a part of the key. */
const DEFAULTS: Readonly<Record<string, unknown>> = { protocol: 'TCP' };

/** The fields of an object by their names, or the entries of a list by their keys. */
export type Parts = ReadonlyMap<string, unknown>;

/** What one has begun with, what he has made of it, and what others have made of it. */
export type Versions<Value> = readonly [before: Value, after: Value, current: Value];

export function mapVersions<Value, Result>(
  [before, after, current]: Versions<Value>,
  map: (version: Value) => Result,
): Versions<Result> {
  return [map(before), map(after), map(current)];
}

export const areAllKnown = (lists: Versions<Parts | undefined>): lists is Versions<Parts> =>
  !lists.includes(undefined);

/** Nothing for a list that is one value, or whose entries can't be told apart. */
export function indexEntries(name: string, list: unknown): Parts | undefined {
  const keys = MERGE_KEYS[name];
  if (!keys || !Array.isArray(list)) return undefined;
  const entries = new Map<string, unknown>();
  for (const entry of list) {
    const key = isFields(entry)
      ? keys.flatMap(field => entry[field] ?? DEFAULTS[field] ?? []).join('/')
      : String(entry);
    if (key) entries.set(key, entry);
  }
  return entries.size === list.length ? entries : undefined;
}

/** The current order, unless the other was made on purpose. What only one of them has stays behind what it follows there. */
export function mergeOrder([before, after, current]: Versions<Parts>): string[] {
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
