import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { TaskState, TaskStatus } from '@velkor-desktop/core-api/task-info';

/** What the task manager's button for a task does. */
export interface TaskAction {
  /** The button's label. */
  name: string;
  execute(task: TaskItem): unknown;
}

export interface TaskOptions {
  title?: string;
  action?: TaskAction;
  cancellable?: boolean;
  /** The token source of the `CancellationTokenRegistry` that cancels the operation. */
  cancellationTokenSourceId?: number;
}

interface TaskFields {
  name: string;
  state: TaskState;
  status: TaskStatus;
  progress?: number;
  action?: TaskAction;
  error?: string;
  cancellable: boolean;
  cancellationTokenSourceId?: number;
}

/** A long operation, which sets these fields while it runs. */
export class TaskItem {
  readonly #onDidChange = new EventEmitter();
  readonly onDidChange = this.#onDidChange.event;
  readonly #onDidDispose = new EventEmitter();
  readonly onDidDispose = this.#onDidDispose.event;
  readonly #fields: TaskFields;

  constructor(
    readonly id: string,
    name: string,
    /** Milliseconds since the Unix epoch. */
    readonly started: number,
    { action, cancellable = false, cancellationTokenSourceId }: Omit<TaskOptions, 'title'> = {},
  ) {
    this.#fields = {
      name,
      state: 'running',
      status: 'in-progress',
      action,
      cancellable,
      cancellationTokenSourceId,
    };
  }

  get name(): string {
    return this.#fields.name;
  }

  set name(name: string) {
    this.#change({ name });
  }

  get state(): TaskState {
    return this.#fields.state;
  }

  set state(state: TaskState) {
    this.#change({ state });
  }

  get status(): TaskStatus {
    return this.#fields.status;
  }

  /** Sets the state that goes with it, too. */
  set status(status: TaskStatus) {
    this.#change({ status, state: status === 'in-progress' ? 'running' : 'completed' });
  }

  /** A percentage. */
  get progress(): number | undefined {
    return this.#fields.progress;
  }

  set progress(progress: number | undefined) {
    this.#change({ progress });
  }

  get action(): TaskAction | undefined {
    return this.#fields.action;
  }

  set action(action: TaskAction | undefined) {
    this.#change({ action });
  }

  get error(): string | undefined {
    return this.#fields.error;
  }

  /** With an error, the task has failed. */
  set error(error: string | undefined) {
    this.#change(error ? { error, state: 'completed', status: 'failure' } : { error });
  }

  get cancellable(): boolean {
    return this.#fields.cancellable;
  }

  set cancellable(cancellable: boolean) {
    this.#change({ cancellable });
  }

  get cancellationTokenSourceId(): number | undefined {
    return this.#fields.cancellationTokenSourceId;
  }

  set cancellationTokenSourceId(cancellationTokenSourceId: number | undefined) {
    this.#change({ cancellationTokenSourceId });
  }

  /** Takes the task out of the task manager. */
  dispose(): void {
    this.#onDidDispose.fire();
    this.#onDidDispose.dispose();
    this.#onDidChange.dispose();
  }

  #change(change: Partial<TaskFields>): void {
    Object.assign(this.#fields, change);
    this.#onDidChange.fire();
  }
}
