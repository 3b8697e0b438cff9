import { parse, stringify } from 'devalue';
import { type Condensed, condense, expand } from './condense.ts';
import { isPlainJson } from './isPlainJson.ts';

/**
 * The text of a list of values on its way between the main process and a page. It carries what a structured clone does:
 * dates, maps, binary data and `undefined` arrive as they were, class instances as plain records, functions not at all.
 */
export function encode(values: unknown[]): string {
  return isPlainJson(values) ? JSON.stringify(condense(values)) : `#${stringify(values, reducers)}`;
}

/** Takes a text of `encode`, or the value that it has as code; and a list in plain JSON, which short scripts send. */
export function decode(message: string | Condensed): unknown[] {
  const values = typeof message === 'string' ? read(message) : expand(message);
  if (!Array.isArray(values)) throw new Error('A message between page and main process is no list of values');
  return values;
}

function read(text: string): unknown {
  if (text.startsWith('#')) return parse(text.slice(1), revivers);
  const message = JSON.parse(text);
  return Array.isArray(message) ? message : expand(message);
}

const reducers = {
  Error: (value: unknown) =>
    value instanceof Error && {
      ...Object.fromEntries(Object.entries(value).filter(([, field]) => canCross(field))),
      name: value.name,
      message: value.message,
      stack: value.stack,
    },
  Record: (value: unknown) => isInstance(value) && { ...value },
};

const revivers = {
  Error: ({ message, ...fields }: { message: string }) => Object.assign(new Error(message), fields),
  Record: (fields: object) => fields,
};

/** Errors often carry the request, the socket or the program that failed. */
function canCross(value: unknown): boolean {
  try {
    encode([value]);
    return true;
  } catch {
    return false;
  }
}

/** An object of a class that only the program knows. */
function isInstance(value: unknown): value is object {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  if (prototype === null || prototype === Object.prototype || Array.isArray(value)) return false;
  return Object.prototype.toString.call(value) === '[object Object]';
}
