import type { TaskInfo } from '@velkor-desktop/core-api/task-info';
import { get, type Readable, writable } from 'svelte/store';

/** What a toast shows: how a task is, or a message, which is of the type that a sender gave it. */
export type ToastContent =
  | { readonly task: TaskInfo; readonly message?: undefined }
  | { readonly message: string; readonly type: string; readonly task?: undefined };

export type Toast = ToastContent & { readonly id: number };

/** More than a tall screen has room for. */
const MOST = 50;

/** The toasts on the screen, the newest first. */
export class ToastList implements Readable<readonly Toast[]> {
  readonly #toasts = writable<readonly Toast[]>([]);
  #lastId = 0;

  readonly subscribe = this.#toasts.subscribe;

  /** Answers with the id, by which the toast can be changed and removed as long as it is there. */
  add(content: ToastContent): number {
    const id = ++this.#lastId;
    this.#toasts.update(toasts => [{ ...content, id }, ...toasts.slice(0, MOST - 1)]);
    return id;
  }

  change(id: number, content: ToastContent): void {
    // A task may change many times a second, long after its toast has gone.
    if (!get(this.#toasts).some(toast => toast.id === id)) return;
    this.#toasts.update(toasts => toasts.map(toast => (toast.id === id ? { ...content, id } : toast)));
  }

  remove(id: number): void {
    this.#toasts.update(toasts => toasts.filter(toast => toast.id !== id));
  }

  clear(): void {
    this.#toasts.set([]);
  }
}

/** Those of the page. */
export const toastList = new ToastList();
