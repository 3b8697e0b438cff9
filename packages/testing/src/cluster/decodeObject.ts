/*
 * Walks an object alongside the type descriptions that the Kubernetes client's model classes
 * carry, starting from the model for the kind and descending by type name. Values of a wrong type
 * stop the walk at once with a `ClusterFailure`, whereas unknown fields are dropped and gathered,
 * to be refused together at the end if validation is strict. The result is a new object.
 */
import * as models from '@kubernetes/client-node/dist/gen/models/all.js';
import { ClusterFailure } from './ClusterFailure.ts';
import type { ClusterObject, WrittenObject } from './ClusterObjects.ts';
import { type Fields, isFields } from './patchObject.ts';
import type { ResourceKind } from './ResourceKind.ts';

interface Model {
  getAttributeTypeMap(): { baseName: string; type: string; format: string }[];
}

/**
 * Looked up by type name, as in `V1Pod`; names of plain types such as `string` find no model.
 */
const known: Readonly<Record<string, unknown>> = { ...models };

const isModel = (model: unknown): model is Model =>
  typeof model === 'function' && 'getAttributeTypeMap' in model;

/**
 * Pairs a field's name with its type, marking base64 data as `bytes`. The lookahead spares the key
 * of a map: `{ [key: string]: string; }` becomes `{ [key: string]: bytes; }`.
 */
const describeField = ({ baseName, type, format }: ReturnType<Model['getAttributeTypeMap']>[number]) =>
  [baseName, format === 'byte' ? type.replace(/string(?=;|$)/, 'bytes') : type] as const;

/** Amounts may be written as numbers, too. */
const AMOUNTS = /^(limits|requests|capacity|allocatable|hard|used|overhead|sizeLimit|divisor)$/;

/**
 * Reads an object as a cluster does: fields that it doesn't know are left out, or refused on request, and nothing is taken for
 * what it isn't. Of custom kinds only the metadata is known.
 */
export function decodeObject(
  object: WrittenObject & Fields,
  kind: ResourceKind,
  fieldValidation: string | null,
  isPatched = false,
): ClusterObject {
  // A patched object fails with 422 and carries itself as a quoted string in the message; one sent
  // whole fails with 400.
  const refuse = (reason: string): never => {
    if (isPatched) {
      const quoted = JSON.stringify(JSON.stringify(object));
      throw new ClusterFailure(422, 'Invalid', ` "" is invalid: patch: Invalid value: ${quoted}: ${reason}`);
    }
    const what = `${kind.kind} in version "${kind.version}" cannot be handled as a ${kind.kind}`;
    throw new ClusterFailure(400, 'BadRequest', `${what}: ${reason}`);
  };
  const unknown: string[] = [];

  const decode = (path: string, value: unknown, type: string): unknown => {
    // Null fits any type and is kept as it is.
    if (value === null || value === undefined) return value;
    // `Array<V1Container>` yields `V1Container` for the entries. A value that is no list falls
    // through to the type check below and is refused there.
    const [, entry] = /^Array<(.*)>$/.exec(type) ?? [];
    if (entry && Array.isArray(value)) {
      return value.map((each, index) => decode(`${path}[${index}]`, each, entry));
    }
    const [, content] = /^\{ \[key: string\]: (.*); \}$/.exec(type) ?? [];
    const model = known[type];
    // A map takes any field name and gives all values the same type; a model takes only the names
    // it describes.
    if (isFields(value) && (content || isModel(model))) {
      const types = isModel(model) ? new Map(model.getAttributeTypeMap().map(describeField)) : undefined;
      const fields = Object.entries(value).flatMap(([name, each]) => {
        const place = path ? `${path}.${name}` : name;
        const own = content ?? types?.get(name);
        if (own) return [[name, decode(place, each, own)]];
        unknown.push(`unknown field "${place}"`);
        return [];
      });
      return Object.fromEntries(fields);
    }
    if (type === 'bytes' && typeof value === 'string') {
      return /^[\w+/]*=*$/.test(value) ? value : refuse('illegal base64 data at input byte 4');
    }
    // One matching name anywhere in the path is enough: 2 at
    // `spec.containers[0].resources.limits.cpu` passes, although its type is `string`.
    const isAmount = typeof value === 'number' && path.split('.').some(name => AMOUNTS.test(name));
    // Dates are strings in JSON. `IntOrString` expects a number if it got one and a string
    // otherwise, so 80 and "http" pass but `true` is refused.
    const expected =
      { Date: 'string', IntOrString: typeof value === 'number' ? 'number' : 'string' }[type] ?? type;
    if (isAmount || type === 'any' || typeof value === expected) return value;
    const what = Array.isArray(value) ? 'array' : typeof value;
    return refuse(`json: cannot unmarshal ${what} into Go struct field ${kind.kind}.${path} of type ${type}`);
  };

  // An object without a `kind` passes; only a differing one is refused.
  if (object.kind && object.kind !== kind.kind) refuse(`converting (${object.kind}): unknown conversion`);
  // Custom kinds keep their other fields unchecked. For `Event` the usual `V1` prefix doesn't give
  // the model's name.
  const decoded = kind.isCustom
    ? { ...object, metadata: decode('metadata', object.metadata, 'V1ObjectMeta') }
    : decode('', object, kind.kind === 'Event' ? 'CoreV1Event' : `V1${kind.kind}`);
  if (unknown.length > 0 && fieldValidation === 'Strict') {
    refuse(`strict decoding error: ${unknown.join(', ')}`);
  }
  return decoded as ClusterObject;
}
