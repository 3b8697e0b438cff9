/** A queue for each key: tasks with the same key run in order, others don't wait for them. */
export class KeyedQueue {
  /** The last task of each key; settles in any case. */
  readonly #last = new Map<string, Promise<unknown>>();

  run<Result>(key: string, task: () => Result | PromiseLike<Result>): Promise<Result> {
    const result = (this.#last.get(key) ?? Promise.resolve()).then(task);
    const settled = result
      .catch(() => {})
      .then(() => {
        if (this.#last.get(key) === settled) this.#last.delete(key);
      });
    this.#last.set(key, settled);
    return result;
  }
}
