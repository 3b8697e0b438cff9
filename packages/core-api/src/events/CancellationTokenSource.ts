/*
 * Lets the holder of a source cancel work whose code sees only the token. The flag and the emitter
 * change together in the token, and the source just forwards to it.
 */
import { type Event, EventEmitter } from './EventEmitter.ts';

export interface CancellationToken {
  readonly isCancellationRequested: boolean;
  readonly onCancellationRequested: Event<void>;
}

class CancellationTokenImpl implements CancellationToken {
  #cancelled = false;
  readonly #emitter = new EventEmitter();

  get isCancellationRequested(): boolean {
    return this.#cancelled;
  }

  readonly onCancellationRequested: Event<void> = (listener, receiver, disposables) => {
    if (!this.#cancelled) return this.#emitter.event(listener, receiver, disposables);
    // Late subscribers hear of it too, but never before they hold their subscription.
    const late = new EventEmitter();
    setTimeout(() => late.fire(), 0);
    return late.event(listener, receiver, disposables);
  };

  cancel(): void {
    if (this.#cancelled) return;
    // Set before firing, so that a listener that cancels again returns at once, and one that
    // subscribes meanwhile counts as late.
    this.#cancelled = true;
    this.#emitter.fire();
    this.#emitter.dispose();
  }

  dispose(): void {
    this.#emitter.dispose();
  }
}

/** Makes one token, and cancels it. */
export class CancellationTokenSource {
  readonly #token = new CancellationTokenImpl();

  get token(): CancellationToken {
    return this.#token;
  }

  cancel(): void {
    this.#token.cancel();
  }

  dispose(cancel = false): void {
    // Has to come first, since disposal drops the listeners that should hear of it.
    if (cancel) this.cancel();
    this.#token.dispose();
  }
}
