const FIRST = 1000;
const LONGEST = 60_000;

/** What goes well for so long has been mended. */
const LASTING = 10_000;

/** Plans the next try of something that fails: each time after a longer pause, up to a minute. */
export class RetryPause {
  #next = FIRST;
  #success: number | undefined;
  #timer: NodeJS.Timeout | undefined;

  constructor(private readonly retry: () => unknown) {}

  /** Does nothing while a try is planned. */
  plan(): void {
    if (this.#timer) return;
    if (this.#success !== undefined && performance.now() - this.#success > LASTING) this.reset();
    this.#success = undefined;
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      this.retry();
    }, this.#next);
    this.#next = Math.min(this.#next * 2, LONGEST);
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
    this.#next = FIRST;
  }
}
