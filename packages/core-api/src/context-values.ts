/** The values that when-clauses ask for. Compared by identity: a new list is a new value. */
export class ContextValues {
  // Without a prototype, so that no key finds a value that nobody set.
  readonly #values: Record<string, unknown> = Object.create(null);

  constructor(values: Readonly<Record<string, unknown>> = {}) {
    Object.assign(this.#values, values);
  }

  /** A copy. */
  get value(): Record<string, unknown> {
    return { ...this.#values };
  }

  /** The values themselves, as they change. */
  collectAllValues(): Record<string, unknown> {
    return this.#values;
  }

  /** Answers whether this changed anything, as `removeValue` does. */
  setValue(key: string, value: unknown): boolean {
    if (Object.is(this.#values[key], value)) return false;
    this.#values[key] = value;
    return true;
  }

  removeValue(key: string): boolean {
    return key in this.#values && delete this.#values[key];
  }

  /** The key's own value or, for a key with dots that has none, what lies inside the value of its first part. */
  getValue(key: string): unknown {
    const value = this.#values[key];
    return value === undefined ? this.getDottedKeyValue(key) : value;
  }

  getDottedKeyValue(key: string): unknown {
    const [first = '', ...members] = key.split('.');
    if (members.length === 0) return undefined;
    return members.reduce(
      (value, member) => (value ? ownMember(value, member) : value),
      this.getValue(first),
    );
  }

  clone(): ContextValues {
    return new ContextValues(this.#values);
  }
}

function ownMember(value: unknown, member: string): unknown {
  return typeof value === 'object' && value !== null && Object.hasOwn(value, member)
    ? Reflect.get(value, member)
    : undefined;
}
