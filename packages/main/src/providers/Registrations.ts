import { Disposable } from '@velkor-desktop/core-api/events/Disposable';

/** What providers have registered of one kind: one for each provider, by its internal id. */
export class Registrations<T> {
  readonly #entries = new Map<string, { registered: T }>();

  /** Replaces an earlier registration of the provider, whose disposal then changes nothing any more. */
  add(internalId: string, registered: T, onRemoved?: () => void): Disposable {
    const entry = { registered };
    this.#entries.set(internalId, entry);
    return Disposable.create(() => {
      if (this.#entries.get(internalId) !== entry) return;
      this.#entries.delete(internalId);
      onRemoved?.();
    });
  }

  get(internalId: string): T | undefined {
    return this.#entries.get(internalId)?.registered;
  }

  /** The providers that have registered something, in this order. */
  internalIds(): string[] {
    return [...this.#entries.keys()];
  }
}
