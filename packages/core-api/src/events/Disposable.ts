/** What a registration returns: disposing it undoes the registration, once. */
export class Disposable {
  static readonly noop: Disposable = new Disposable(() => {});

  #dispose: (() => unknown) | undefined;

  constructor(dispose: () => unknown) {
    this.#dispose = dispose;
  }

  static create(dispose: () => unknown): Disposable {
    return new Disposable(dispose);
  }

  /** One disposable for many. */
  static from(...disposables: { dispose(): unknown }[]): Disposable {
    return new Disposable(() => {
      for (const disposable of disposables) disposable.dispose();
    });
  }

  dispose(): unknown {
    const dispose = this.#dispose;
    this.#dispose = undefined;
    return dispose?.();
  }
}
