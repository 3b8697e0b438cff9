import type { TaskState } from '@velkor-desktop/core-api/task-info';

/** Short enough to look immediate, and long enough for the page to draw what it got. */
const INTERVAL = 50;

/**
 * Throttles what the page is told of one task, since an operation may report as often as it likes: the first change is sent at
 * once, of those that follow closely only the last, and a change of the state never waits.
 */
export class ThrottledUpdates {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isBehind = false;

  constructor(
    private state: TaskState,
    private readonly send: () => void,
  ) {}

  announce(state: TaskState): void {
    if (this.#timer && state === this.state) {
      this.#isBehind = true;
      return;
    }
    this.state = state;
    this.#sendNow();
  }

  /** Drops the change that still waits. */
  dispose(): void {
    clearTimeout(this.#timer);
  }

  #sendNow(): void {
    clearTimeout(this.#timer);
    this.#isBehind = false;
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      if (this.#isBehind) this.#sendNow();
    }, INTERVAL);
    this.send();
  }
}
