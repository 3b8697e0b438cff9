import type { Writable } from 'svelte/store';

/** Changes those records of a store whose fields have the given values, until the next load replaces them. */
export function changeRecords<T extends object>(
  store: Writable<T[]>,
  wanted: Partial<T>,
  changes: Partial<T>,
): void {
  const fields = Object.entries(wanted);
  store.update(records =>
    records.map(record =>
      fields.every(([name, value]) => Reflect.get(record, name) === value)
        ? { ...record, ...changes }
        : record,
    ),
  );
}
