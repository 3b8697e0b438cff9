import { capitalizeFirst } from '../../text/capitalizeFirst.ts';

/** By their titles; a field that isn't set has no text. */
export type FieldTexts = Record<string, string | readonly string[] | undefined>;

/** The plain fields of a cluster's object, for a summary: `describeFields(spec, { Schedule: 'schedule' })` */
export function describeFields<Fields extends object>(
  fields: Fields | undefined,
  titles: Record<string, keyof Fields>,
): FieldTexts {
  return Object.fromEntries(Object.entries(titles).map(([title, field]) => [title, toText(fields?.[field])]));
}

function toText(value: unknown): string | readonly string[] | undefined {
  if (value === undefined || value === null || value === '') return undefined;
  if (typeof value === 'boolean') return capitalizeFirst(String(value));
  return Array.isArray(value) ? value.map(String) : String(value);
}

/** The times of a cluster's objects come as text, whatever the client library's types say. */
export function describeTime(time: Date | string | undefined): string | undefined {
  return time && new Date(time).toLocaleString();
}

/** One line for each entry, such as a label. */
export function describeEntries(entries: Record<string, string> | undefined): string[] | undefined {
  return entries && Object.entries(entries).map(([key, value]) => `${key}: ${value}`);
}
