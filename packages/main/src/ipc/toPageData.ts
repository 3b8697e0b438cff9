import { isArrayBuffer, isArrayBufferView, isDate, isNativeError, isRegExp } from 'node:util/types';
import { isPlainJson } from '@velkor-desktop/shell/bridge/isPlainJson';

/**
 * The value as it can go to a page. Extensions put functions into what they describe, and one of them would make the whole
 * message fail: functions stay here, and the objects of a class go as plain records.
 */
export function toPageData(value: unknown): unknown {
  return isPlainJson(value) ? value : copy(value, new Map());
}

/** `copies` holds what has been copied, since an object can stand in several places, also in itself. */
function copy(value: unknown, copies: Map<object, unknown>): unknown {
  if (typeof value === 'function' || typeof value === 'symbol') return undefined;
  if (typeof value !== 'object' || value === null || isCloneable(value)) return value;
  if (copies.has(value)) return copies.get(value);
  const copyPart = (part: unknown): unknown => copy(part, copies);
  if (Array.isArray(value)) {
    const list: unknown[] = [];
    copies.set(value, list);
    for (const element of value) list.push(copyPart(element));
    return list;
  }
  if (value instanceof Map)
    return new Map(Array.from(value, entry => [copyPart(entry[0]), copyPart(entry[1])]));
  if (value instanceof Set) return new Set(Array.from(value, copyPart));
  const record: Record<string, unknown> = {};
  copies.set(value, record);
  for (const [name, field] of Object.entries(value)) {
    if (typeof field !== 'function' && typeof field !== 'symbol') record[name] = copyPart(field);
  }
  return record;
}

function isCloneable(value: object): boolean {
  return [isDate, isRegExp, isNativeError, isArrayBuffer, isArrayBufferView].some(isOfType =>
    isOfType(value),
  );
}
