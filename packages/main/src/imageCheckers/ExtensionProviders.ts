import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';

/** What extensions have registered of one kind, in this order. The ids are made of the extensions'. */
export class ExtensionProviders<Provider> {
  readonly #entries = new Map<string, { label: string; provider: Provider }>();

  get size(): number {
    return this.#entries.size;
  }

  /** Answers the provider's id: the extension's with the first number that is free. */
  add(
    extension: Pick<ExtensionDescriptor, 'id' | 'label'>,
    provider: Provider,
    { label = extension.label }: { label?: string } = {},
  ): string {
    let number = 0;
    while (this.#entries.has(`${extension.id}-${number}`)) number++;
    const id = `${extension.id}-${number}`;
    this.#entries.set(id, { label, provider });
    return id;
  }

  remove(id: string): void {
    this.#entries.delete(id);
  }

  get(id: string): Provider {
    const entry = this.#entries.get(id);
    if (!entry) throw new Error(`provider not found with id ${id}`);
    return entry.provider;
  }

  list(): { id: string; label: string }[] {
    return [...this.#entries].map(([id, { label }]) => ({ id, label }));
  }
}
