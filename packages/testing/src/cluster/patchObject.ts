/*
 * Applies a JSON patch, a merge patch or a strategic merge patch to a copy of an object, chosen by
 * content type. The merge functions change the object they are given and return it, recursing
 * through nested fields; the strategic one hands lists to `mergeLists`, which calls back for each
 * matched entry. Failures are thrown as `ClusterFailure`.
 */
import { applyPatch, type Operation } from 'rfc6902';
import { ClusterFailure } from './ClusterFailure.ts';

export type Fields = Record<string, unknown>;

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The object as it is after one of the patches that a cluster knows; it tells them apart by their content type. */
export function patchObject(object: Fields, patch: unknown, contentType: string, isCustom = false): Fields {
  // All patch kinds below write in place, so the copy keeps the caller's object intact, even when
  // a JSON patch fails halfway.
  const patched = structuredClone(object);
  if (contentType === 'application/json-patch+json') {
    // `applyPatch` returns one result per operation, null for success, instead of throwing.
    const failure = applyPatch(patched, patch as Operation[]).find(result => result !== null);
    if (failure) {
      throw new ClusterFailure(422, 'Invalid', `the server rejected our request: ${failure.message}`);
    }
    return patched;
  }
  if (!isFields(patch)) throw new ClusterFailure(400, 'BadRequest', 'the patch is not an object');
  if (contentType === 'application/merge-patch+json') return merge(patched, patch);
  // Custom kinds fall through to the 415 below, whose list of accepted types leaves this one out
  // for them.
  if (contentType === 'application/strategic-merge-patch+json' && !isCustom) {
    return mergeStrategically(patched, patch);
  }
  const known = ['application/json-patch+json', 'application/merge-patch+json'];
  if (!isCustom) known.push('application/strategic-merge-patch+json');
  throw new ClusterFailure(
    415,
    'UnsupportedMediaType',
    `the body of the request was in an unknown format - accepted media types include: ${known.join(', ')}`,
  );
}

/**
 * Null deletes and lists are replaced whole: `{a: 1, b: {c: 1}}` patched with `{a: null, b: {d:
 * 2}}` gives `{b: {c: 1, d: 2}}`. New nested fields are merged into an empty object, so nulls
 * inside them vanish too.
 */
function merge(object: Fields, patch: Fields): Fields {
  for (const [field, value] of Object.entries(patch)) {
    if (value === null) delete object[field];
    else object[field] = isFields(value) ? merge(fieldsOf(object[field]), value) : value;
  }
  return object;
}

const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : {});

/** By which fields the entries of a list are the same ones; other lists are replaced whole. */
const MERGE_KEYS: Record<string, string[]> = {
  conditions: ['type'],
  containers: ['name'],
  env: ['name'],
  ephemeralContainers: ['name'],
  hostAliases: ['ip'],
  imagePullSecrets: ['name'],
  initContainers: ['name'],
  ownerReferences: ['uid'],
  ports: ['containerPort', 'port'],
  topologySpreadConstraints: ['topologyKey'],
  volumeDevices: ['devicePath'],
  volumeMounts: ['mountPath'],
  volumes: ['name'],
};

function mergeStrategically(object: Fields, { $patch: directive, ...patch }: Fields): Fields {
  if (directive === 'replace') return patch;
  const { $retainKeys: kept } = patch;
  // Fields not named in `$retainKeys` go before the merge, so that the patch can still set fields
  // afterwards.
  if (Array.isArray(kept)) {
    for (const field of Object.keys(object)) if (!kept.includes(field)) delete object[field];
  }
  for (const [field, value] of Object.entries(patch)) {
    // `$deleteFromPrimitiveList/finalizers` splits into the instruction and the list it concerns.
    // Other fields starting with `$` are skipped by the empty branch, so that directives don't end
    // up in the object.
    const [instruction, list = ''] = field.split('/', 2);
    if (instruction === '$deleteFromPrimitiveList' && Array.isArray(value)) {
      object[list] = listOf(object[list]).filter(entry => !value.includes(entry));
    } else if (field.startsWith('$')) {
    } else if (value === null) {
      delete object[field];
    } else if (Array.isArray(value)) {
      object[field] = mergeLists(field, listOf(object[field]), value);
    } else if (isFields(value)) {
      if (value.$patch === 'delete') delete object[field];
      else object[field] = mergeStrategically(fieldsOf(object[field]), value);
    } else {
      object[field] = value;
    }
  }
  return object;
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

function mergeLists(name: string, list: unknown[], patch: unknown[]): unknown[] {
  // Finalizers are joined without duplicates, existing ones first.
  if (name === 'finalizers') return [...new Set([...list, ...patch])];
  const entries = patch.filter(isFields);
  // `ports` has two candidates, and the first one found in any patch entry wins: `containerPort`
  // in a container, `port` in a service.
  const key = MERGE_KEYS[name]?.find(candidate => entries.some(entry => candidate in entry));
  // A `$patch: replace` entry is only a marker; the entries without a directive become the new
  // list.
  if (entries.some(({ $patch }) => $patch === 'replace')) return entries.filter(({ $patch }) => !$patch);
  // An empty patch leaves a keyed list alone but empties any other list, such as `args`.
  if (!key) return name in MERGE_KEYS && !patch.length ? list : patch;
  const merged = [...list];
  for (const entry of entries) {
    const index = merged.findIndex(candidate => isFields(candidate) && candidate[key] === entry[key]);
    // An index of -1 would make `splice` remove the last entry, so the count is 0 when nothing
    // matched.
    if (entry.$patch === 'delete') merged.splice(index, index < 0 ? 0 : 1);
    else if (index < 0) merged.push(mergeStrategically({}, entry));
    else merged[index] = mergeStrategically(fieldsOf(merged[index]), entry);
  }
  return merged;
}
