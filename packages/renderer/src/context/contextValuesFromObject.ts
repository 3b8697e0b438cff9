import { ContextValues } from '@velkor-desktop/core-api/context-values';

/** Makes a record's fields available to when-clauses, as "prefix:field" or just "field". */
export function contextValuesFromObject(object: object, prefix?: string): ContextValues {
  const start = prefix ? `${prefix}:` : '';
  return new ContextValues(
    Object.fromEntries(Object.entries(object).map(([name, value]) => [start + name, value])),
  );
}
