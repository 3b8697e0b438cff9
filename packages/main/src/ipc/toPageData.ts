import { isArrayBuffer, isArrayBufferView, isDate, isNativeError, isRegExp } from 'node:util/types';
import { isPlainJson } from '@velkor-desktop/shell/bridge/isPlainJson';

/**
 * The value as it can go to a page. Extensions put functions, and whole networks of objects, into what they describe, and one
 * would make the message fail for all: functions stay here, an object isn't told within itself, and those of a class become
 * plain records.
 */
export function toPageData(value: unknown): unknown {
  return isPlainJson(value) ? value : copy(value, new Map());
}

/** `copies` holds what has been copied, and nothing for the objects that are being copied: those in which the value stands. */
function copy(value: unknown, copies: Map<object, unknown>): unknown {
  if (typeof value === 'function' || typeof value === 'symbol') return undefined;
  if (typeof value !== 'object' || value === null || isCloneable(value)) return value;
  if (copies.has(value)) return copies.get(value);
  copies.set(value, undefined);
  const result = copyParts(value, part => copy(part, copies));
  copies.set(value, result);
  return result;
}

function copyParts(value: object, copyPart: (part: unknown) => unknown): unknown {
  if (isNativeError(value)) return copyError(value);
  if (Array.isArray(value)) return Array.from(value, copyPart);
  if (value instanceof Map) {
    return new Map(Array.from(value, ([key, item]) => [copyPart(key), copyPart(item)]));
  }
  if (value instanceof Set) return new Set(Array.from(value, copyPart));
  const fields = Object.entries(value).map(([name, field]) => [name, copyPart(field)]);
  return Object.fromEntries(fields.filter(([, field]) => field !== undefined));
}

/** Without its cause, which can be anything, and would go along. */
function copyError({ name, message, stack }: Error): Error {
  return Object.assign(new Error(message), { name, stack });
}

function isCloneable(value: object): boolean {
  return [isDate, isRegExp, isArrayBuffer, isArrayBufferView].some(isOfType => isOfType(value));
}
