const FIRST = 1000;
const LONGEST = 60_000;

/** Plans the next try of something that fails: each time after a longer pause, up to a minute. */
export class RetryPause {
  #next = FIRST;
  #lastTry = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(private readonly retry: () => unknown) {}

  /** Does nothing while a try is planned. */
  plan(): void {
    if (this.#timer) return;
    // What went well for long enough has been mended.
    if (performance.now() - this.#lastTry > LONGEST) this.reset();
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      this.#lastTry = performance.now();
      this.retry();
    }, this.#next);
    this.#next = Math.min(this.#next * 2, LONGEST);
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
