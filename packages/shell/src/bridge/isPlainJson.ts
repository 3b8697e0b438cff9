const MAX_DEPTH = 100;

/** Whether JSON carries the value as it is. Nearly every message is such, and then needs no closer look. */
export function isPlainJson(value: unknown, depth = 0): boolean {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return true;
    case 'number':
      return Number.isFinite(value);
    case 'object':
      break;
    default:
      return false;
  }
  if (value === null) return true;
  if (depth > MAX_DEPTH) return false;
  if (Array.isArray(value)) {
    // `every` would pass over the holes of a list.
    for (const element of value) if (!isPlainJson(element, depth + 1)) return false;
    return true;
  }
  const prototype: unknown = Object.getPrototypeOf(value);
  if (prototype !== Object.prototype && prototype !== null) return false;
  for (const field of Object.values(value)) {
    if (field !== undefined && !isPlainJson(field, depth + 1)) return false;
  }
  return true;
}
