import { coerce, lt } from 'semver';

/** Compares the numbers alone. A version that has none isn't below any. */
export function isVersionBelow(version: string, limit: string): boolean {
  const numbers = coerce(version);
  return numbers !== null && lt(numbers, limit);
}
