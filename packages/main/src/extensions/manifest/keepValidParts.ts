import type { z } from 'zod';

/**
 * Reads a value that breaks its schema here and there. What has a wrong type is left out, a missing text is empty, and what
 * lacks anything else that it needs goes with as little around it as possible. Answers nothing when nothing is left.
 */
export function keepValidParts<Schema extends z.ZodType>(
  schema: Schema,
  value: unknown,
): z.output<Schema> | undefined {
  const rest = structuredClone(value);
  for (;;) {
    const { success, data, error } = schema.safeParse(rest);
    if (success) return data;
    const [issue] = error.issues;
    const isText = issue?.code === 'invalid_type' && issue.expected === 'string';
    if (!mendPart(rest, issue?.path ?? [], isText)) return undefined;
  }
}

/** Removes what is at the path. Where that is missing, a text is added; what lacks anything else is removed. */
function mendPart(value: unknown, [key, ...rest]: readonly PropertyKey[], isText: boolean): boolean {
  if (typeof value !== 'object' || value === null || key === undefined) return false;
  if (!(key in value)) return isText && rest.length === 0 && Reflect.set(value, key, '');
  if (rest.length > 0 && mendPart(Reflect.get(value, key), rest, isText)) return true;
  return Array.isArray(value) ? value.splice(Number(key), 1).length > 0 : Reflect.deleteProperty(value, key);
}
