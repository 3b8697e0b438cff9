import { Disposable } from './Disposable.ts';

/** Subscribes a listener; the subscription ends when the returned disposable is disposed. */
export type Event<T> = (
  listener: (value: T) => unknown,
  receiver?: unknown,
  disposables?: { dispose(): unknown }[],
) => Disposable;

/** Owns the listeners of one event. */
export class EventEmitter<T = void> {
  #listeners: ((value: T) => unknown)[] = [];

  readonly event: Event<T> = (listener, receiver, disposables) => {
    const bound = (value: T): unknown => listener.call(receiver, value);
    this.#listeners.push(bound);
    const subscription = Disposable.create(() => {
      this.#listeners = this.#listeners.filter(other => other !== bound);
    });
    disposables?.push(subscription);
    return subscription;
  };

  /** Calls every listener in the order of subscription. One that throws does not keep the others from hearing. */
  fire(value: T): void {
    // Copied, since a listener may subscribe or unsubscribe others while it runs.
    for (const listener of [...this.#listeners]) {
      try {
        listener(value);
      } catch (error: unknown) {
        console.error('Error in an event listener', error);
      }
    }
  }

  dispose(): void {
    this.#listeners = [];
  }
}
