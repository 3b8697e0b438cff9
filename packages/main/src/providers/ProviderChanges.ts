import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';

/** Tells those who show providers that there is something new to show: once for all that changes together. */
export class ProviderChanges {
  #isPending = false;
  readonly #onDidChange = new EventEmitter<void>();
  readonly onDidChange = this.#onDidChange.event;

  /** May be called just before the change shows. */
  announce(): void {
    if (this.#isPending) return;
    this.#isPending = true;
    queueMicrotask(() => {
      this.#isPending = false;
      this.#onDidChange.fire();
    });
  }
}
