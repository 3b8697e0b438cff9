import { Backoff } from './Backoff.ts';

/** What goes well for so long has been mended. */
const LASTING = 10_000;

/** Plans the next try of something that fails: each time after a longer pause. */
export class RetryPause {
  /** Somebody waits for it. */
  readonly #urgent = new Backoff(1000, 1.2, 10_000, 300);
  readonly #patient = new Backoff(1000, 2, 60_000, 300);
  #success: number | undefined;
  #timer: NodeJS.Timeout | undefined;

  constructor(private readonly retry: () => unknown) {}

  /** Does nothing while a try is planned. */
  plan({ isUrgent }: { isUrgent: boolean }): void {
    if (this.#timer) return;
    if (this.#success !== undefined && performance.now() - this.#success > LASTING) this.reset();
    this.#success = undefined;
    const backoff = isUrgent ? this.#urgent : this.#patient;
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      this.retry();
    }, backoff.get());
  }

  /** The try went well, for now. */
  succeed(): void {
    this.#success = performance.now();
  }

  cancel(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  /** The next pause is a short one again. */
  reset(): void {
    this.#urgent.reset();
    this.#patient.reset();
  }
}
