import { encodeName } from './encodeName.ts';

/** Begins with a question mark where there is something to say. Records go as JSON, lists repeat their key. */
export function toQueryString(values: object): string {
  const query = Object.entries(values)
    .flatMap(([key, value]) => (Array.isArray(value) ? value : [value]).map(item => ({ key, item })))
    .filter(({ item }) => item !== undefined)
    .map(
      ({ key, item }) =>
        `${key}=${encodeName(typeof item === 'object' ? JSON.stringify(item) : String(item))}`,
    );
  return query.length > 0 ? `?${query.join('&')}` : '';
}
