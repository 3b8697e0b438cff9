import type { TaskInfo } from '@velkor-desktop/core-api/task-info';
import type { ToastList } from './ToastList.ts';

/** Whoever waits for a task of that many milliseconds does something else meanwhile, and is told of its end. */
const LONG = 60_000;

interface Announced {
  task: TaskInfo;
  toastId?: number;
  hasEnded: boolean;
}

/** Shows a toast for each new task, which follows it, and another one at the end of a long one. */
export class TaskToasts {
  readonly #announced = new Map<string, Announced>();

  /** Whoever has loaded the page again says since when it is there: what had ended before has had its toast. */
  constructor(
    private readonly toasts: Pick<ToastList, 'add' | 'change' | 'remove' | 'clear'>,
    private readonly reloadedAt = 0,
  ) {}

  follow(tasks: readonly TaskInfo[]): void {
    for (const task of tasks) {
      const announced = this.#announced.get(task.id);
      if (!announced) this.#announce(task);
      else if (announced.task !== task) this.#update(announced, task);
    }
    const ids = new Set(tasks.map(({ id }) => id));
    for (const [id, { toastId }] of this.#announced) {
      if (ids.has(id)) continue;
      this.#announced.delete(id);
      if (toastId !== undefined) this.toasts.remove(toastId);
    }
  }

  /** Takes every toast away, and treats all tasks as new from then on. */
  clear(): void {
    this.#announced.clear();
    this.toasts.clear();
  }

  #announce(task: TaskInfo): void {
    const hasEnded = task.state === 'completed';
    const isKnown = hasEnded && task.started < this.reloadedAt;
    const toastId = isKnown ? undefined : this.toasts.add({ task });
    this.#announced.set(task.id, { task, toastId, hasEnded });
  }

  #update(announced: Announced, task: TaskInfo): void {
    announced.task = task;
    if (announced.toastId !== undefined) this.toasts.change(announced.toastId, { task });
    if (announced.hasEnded || task.state !== 'completed') return;
    announced.hasEnded = true;
    if (Date.now() >= task.started + LONG) this.toasts.add({ task });
  }
}
