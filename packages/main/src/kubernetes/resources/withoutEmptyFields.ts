import { isFields } from './createMergePatch.ts';

/** Leaves out the fields that a manifest names without a value: a cluster would make empty texts of them. */
export function withoutEmptyFields(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withoutEmptyFields);
  if (!isFields(value)) return value;
  return Object.fromEntries(
    Object.entries(value).flatMap(([name, field]) =>
      field === null ? [] : [[name, withoutEmptyFields(field)]],
    ),
  );
}
