export type InitializationMode = 'Do nothing' | 'Initialize' | 'Initialize and start';

/** What the user has chosen for a provider, and how it went: the provider's card is another one in each state. */
export class InitializationContext {
  mode = $state<InitializationMode>('Do nothing');
  /** Why the last initialization failed. */
  error = $state<string>();
}

export class InitializationContexts {
  readonly #contexts = new Map<string, InitializationContext>();

  get(internalId: string): InitializationContext {
    const context = this.#contexts.get(internalId) ?? new InitializationContext();
    this.#contexts.set(internalId, context);
    return context;
  }
}
