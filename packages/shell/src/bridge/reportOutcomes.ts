/** What a published function hands over: errors would lose their name and fields between the script contexts. */
export type Outcome =
  { value: unknown; holdsFunctions: boolean } | { error: { name: string; message: string; fields: object } };

/** The value, with functions that answer an outcome and never throw. `publishInPage` makes the opposite step. */
export function reportOutcomes(value: unknown): unknown {
  // Only what sits in lists and plain records is reached this way; a class instance passes as it
  // is, with its methods unwrapped.
  if (typeof value === 'function') {
    // The call has no receiver, so a published function that reads `this` finds `undefined` there.
    return (...args: unknown[]) => report(() => Reflect.apply(value, undefined, args));
  }
  if (Array.isArray(value)) return value.map(reportOutcomes);
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, reportOutcomes(field)]));
}

function report(call: () => unknown): Outcome | Promise<Outcome> {
  try {
    const result = call();
    // A rejection becomes a fulfilled outcome too, so the promise handed over doesn't reject with
    // the error itself.
    return result instanceof Promise ? result.then(wrap, describe) : wrap(result);
  } catch (error) {
    return describe(error);
  }
}

function wrap(value: unknown): Outcome {
  // The flag spares `publishInPage` the walk through plain data, which it then returns untouched.
  return holdsFunctions(value)
    ? { value: reportOutcomes(value), holdsFunctions: true }
    : { value, holdsFunctions: false };
}

function holdsFunctions(value: unknown): boolean {
  if (typeof value === 'function') return true;
  if (Array.isArray(value)) return value.some(holdsFunctions);
  return isRecord(value) && Object.values(value).some(holdsFunctions);
}

function describe(error: unknown): Outcome {
  if (!(error instanceof Error)) return { error: { name: 'Error', message: String(error), fields: {} } };
  // The spread takes only own enumerable fields, such as `code`; the stack is not among them.
  return { error: { name: error.name, message: error.message, fields: { ...error } } };
}

function isRecord(value: unknown): value is object {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  // Records made with `Object.create(null)` count as plain as well.
  return prototype === Object.prototype || prototype === null;
}
