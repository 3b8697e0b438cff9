import { isDeepStrictEqual } from 'node:util';

export type Fields = Record<string, unknown>;

/** What makes one object of the other, as a JSON merge patch: what is gone is null there, and lists are whole. */
export function createMergePatch(before: Fields, after: Fields): Fields {
  const patch: Fields = {};
  for (const name in before) if (after[name] === undefined) patch[name] = null;
  for (const name in after) {
    const [former, value] = [before[name], after[name]];
    if (isDeepStrictEqual(former, value)) continue;
    patch[name] = isFields(former) && isFields(value) ? createMergePatch(former, value) : value;
  }
  return patch;
}

export function isFields(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function hasList(value: unknown): boolean {
  return Array.isArray(value) || (isFields(value) && Object.values(value).some(hasList));
}
