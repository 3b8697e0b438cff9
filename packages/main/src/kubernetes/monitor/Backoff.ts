/** How long to wait before each next try, in milliseconds: longer each time, until the longest is passed. */
export class Backoff {
  #next: number;

  constructor(
    private readonly value: number,
    private readonly multiplier: number,
    private readonly max: number,
    /** Keeps those who have failed together from trying together. */
    private readonly jitter = 0,
  ) {
    this.#next = value + this.#shake();
  }

  get(): number {
    const current = this.#next;
    if (current < this.max) this.#next = current * this.multiplier + this.#shake();
    return current;
  }

  reset(): void {
    this.#next = this.value + this.#shake();
  }

  #shake(): number {
    return Math.floor(this.jitter * Math.random());
  }
}
