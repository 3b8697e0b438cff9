const PERIOD = 60_000;

/** Says whether something that has failed is worth another try: what makes it fail again and again is there to stay. */
export class RecentFailures {
  readonly #maximum: number;
  #times: number[] = [];

  /** So many failures within a minute may have passed. */
  constructor(maximum: number) {
    this.#maximum = maximum;
  }

  add(): void {
    this.#times.push(performance.now());
  }

  get areTooMany(): boolean {
    const start = performance.now() - PERIOD;
    this.#times = this.#times.filter(time => time > start);
    return this.#times.length > this.#maximum;
  }
}
