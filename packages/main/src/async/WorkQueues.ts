/** Runs the work on one thing in the order in which it was asked for. Work on other things doesn't wait for it. */
export class WorkQueues {
  /** The last work on each thing; settles in any case. */
  readonly #last = new Map<string, Promise<unknown>>();

  run<Result>(thing: string, work: () => Result | PromiseLike<Result>): Promise<Result> {
    const result = (this.#last.get(thing) ?? Promise.resolve()).then(work);
    const settled = result
      .catch(() => {})
      .then(() => {
        if (this.#last.get(thing) === settled) this.#last.delete(thing);
      });
    this.#last.set(thing, settled);
    return result;
  }
}
