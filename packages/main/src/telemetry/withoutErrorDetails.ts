/** What tells one kind of failure from another, and nothing of what the user works with. */
const CODES = ['code', 'statusCode', 'exitCode'];

/**
 * Replaces each error in the value by its kind. Everything else stays on the machine: messages name images, links and files,
 * and those of a failed program hold its command line and its whole output.
 */
export function withoutErrorDetails(value: unknown): unknown {
  if (value instanceof Error) return describe(value);
  if (Array.isArray(value)) return value.map(withoutErrorDetails);
  if (!isPlainObject(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, withoutErrorDetails(member)]),
  );
}

function describe(error: Error): Record<string, unknown> {
  const codes = Object.entries(error).filter(([name]) => CODES.includes(name));
  // The name of a failed program's error is its message.
  return { name: error.constructor.name, ...Object.fromEntries(codes) };
}

function isPlainObject(value: unknown): value is object {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}
