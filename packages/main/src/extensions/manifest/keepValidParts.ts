import type { z } from 'zod';

/**
 * Reads a value that breaks its schema here and there: what is wrong is left out, with as little around it as possible.
 * Answers nothing when nothing is left.
 */
export function keepValidParts<Schema extends z.ZodType>(
  schema: Schema,
  value: unknown,
): z.output<Schema> | undefined {
  const rest = structuredClone(value);
  for (;;) {
    const { success, data, error } = schema.safeParse(rest);
    if (success) return data;
    if (!removePart(rest, error.issues[0]?.path ?? [])) return undefined;
  }
}

/** Removes what is at the path or, where that is missing, what lacks it. */
function removePart(value: unknown, [key, ...rest]: readonly PropertyKey[]): boolean {
  if (typeof value !== 'object' || value === null || key === undefined || !(key in value)) return false;
  if (rest.length > 0 && removePart(Reflect.get(value, key), rest)) return true;
  return Array.isArray(value) ? value.splice(Number(key), 1).length > 0 : Reflect.deleteProperty(value, key);
}
