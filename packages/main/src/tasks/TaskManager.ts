/*
 * Keeps the tasks and notifications by id and mirrors them to the page as events for creation,
 * update and removal. A created task is registered, which connects its change event to a throttle
 * of its own and its dispose event to the removal. After that the code running the operation just
 * sets fields on the task, and the page follows. Registering also marks the bell in the status
 * bar, until the command that shows the task manager unmarks it. The command and the settings
 * exist only after init has run.
 */
import { ExperimentalTasksSettings } from '@velkor-desktop/core-api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { NotificationTaskInfo, TaskInfo } from '@velkor-desktop/core-api/task-info';
import { inject, injectable, preDestroy } from 'inversify';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { Host } from '../host/Host.ts';
import { StatusBarRegistry } from '../statusbar/StatusBarRegistry.ts';
import { NotificationTask, type NotificationTaskOptions } from './NotificationTask.ts';
import { TaskItem, type TaskOptions } from './TaskItem.ts';
import { ThrottledUpdates } from './ThrottledUpdates.ts';

const SHOW_COMMAND = 'show-task-manager';

/** Lists the long operations, running and done, and tells the page of their changes. */
@injectable()
export class TaskManager {
  /**
   * A Map keeps the order of insertion, so tasks are listed in the order they were registered.
   */
  readonly #tasks = new Map<string, { task: TaskItem; updates: ThrottledUpdates }>();
  readonly #registrations: Disposable[] = [];
  /**
   * Only ever goes up, so the id of a removed task is not given to a later one.
   */
  #lastNumber = 0;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(StatusBarRegistry) private readonly statusBarRegistry: StatusBarRegistry,
    @inject(CommandRegistry) private readonly commandRegistry: CommandRegistry,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(Host) private readonly host: Host,
  ) {}

  init(): void {
    this.#setStatusBarEntry(false);
    this.#registrations.push(
      this.commandRegistry.registerCommand(SHOW_COMMAND, () => {
        this.apiSender.send('toggle-task-manager');
        this.#setStatusBarEntry(false);
      }),
      this.configurationRegistry.registerConfigurations([
        {
          id: 'preferences.experimental.tasks',
          title: 'Tasks',
          type: 'object',
          properties: {
            [`${ExperimentalTasksSettings.SectionName}.${ExperimentalTasksSettings.StatusBar}`]: {
              description: 'Show running tasks in the status bar',
              type: 'object',
              default: true,
            },
            [`${ExperimentalTasksSettings.SectionName}.${ExperimentalTasksSettings.Toast}`]: {
              description: 'Display a notification toast when task is created',
              type: 'boolean',
              default: true,
            },
          },
        },
      ]),
    );
  }

  @preDestroy()
  dispose(): void {
    // Taking the registrations out of the array means that a second call finds none left to
    // dispose.
    for (const registration of this.#registrations.splice(0)) registration.dispose();
    for (const { updates } of this.#tasks.values()) updates.dispose();
  }

  /** A running task, which the page shows at once. */
  createTask({ title, ...options }: TaskOptions = {}): TaskItem {
    const number = ++this.#lastNumber;
    const hasSource = options.cancellationTokenSourceId !== undefined;
    // The flag and the id must come together: the page cancels by id, so a cancellable task
    // without one could not be cancelled. Both checks come before the registration, so a refused
    // task causes no event.
    if (options.cancellable && !hasSource) {
      throw new Error('cancellable task requires a cancellationTokenSourceId');
    }
    if (!options.cancellable && hasSource) {
      throw new Error('cancellationTokenSourceId is only allowed for cancellable tasks');
    }
    const task = new TaskItem(`task-${number}`, title ?? `Task ${number}`, this.#now(), options);
    this.registerTask(task);
    return task;
  }

  createNotificationTask(options: NotificationTaskOptions): NotificationTask {
    const number = ++this.#lastNumber;
    const title = options.title ?? `Task ${number}`;
    const task = new NotificationTask(`notification-${number}`, title, this.#now(), options);
    this.registerTask(task);
    return task;
  }

  /**
   * Listens before it announces the task. A notification has set its status in its constructor,
   * before anyone listened, so the page gets its creation without an update after it.
   */
  registerTask(task: TaskItem): void {
    // The info is built when the update is sent, not when the change happens, so a delayed update
    // carries the latest fields.
    const updates = new ThrottledUpdates(task.state, () =>
      this.apiSender.send('task-updated', this.toInfo(task)),
    );
    this.#tasks.set(task.id, { task, updates });
    task.onDidChange(() => updates.announce(task.state));
    task.onDidDispose(() => this.removeTask(task));
    this.apiSender.send('task-created', this.toInfo(task));
    this.#setStatusBarEntry(true);
  }

  getTask(taskId: string): TaskItem {
    const registered = this.#tasks.get(taskId);
    // An unknown or already removed id is an error here, and so also for execute.
    if (!registered) throw new Error(`task with id ${taskId} does not exist.`);
    return registered.task;
  }

  listTasks(): (TaskInfo | NotificationTaskInfo)[] {
    return [...this.#tasks.values()].map(({ task }) => this.toInfo(task));
  }

  /** Runs the task's action. */
  async execute(taskId: string): Promise<void> {
    const task = this.getTask(taskId);
    if (!task.action) throw new Error(`task with id ${taskId} (${task.name}) does not have an action.`);
    await task.action.execute(task);
  }

  /** Removes all tasks that aren't running. */
  clearTasks(): void {
    // Entries are deleted during the loop, which a Map's iteration allows: the rest are still
    // visited.
    for (const { task } of this.#tasks.values()) {
      if (task.state !== 'running') this.removeTask(task);
    }
  }

  removeTask(task: TaskItem): void {
    const registered = this.#tasks.get(task.id);
    // Disposing the task, below, leads here again.
    if (!registered) return;
    // Must come before the task is disposed, or the two would call each other without end. When
    // the task is disposed first, its event leads here, the nested disposal returns early above,
    // and the page still hears of one removal.
    this.#tasks.delete(task.id);
    // The page would take a late change for a new task.
    registered.updates.dispose();
    task.dispose();
    // The fields outlive the disposal, so the page gets the task's last name and state.
    this.apiSender.send('task-removed', this.toInfo(task));
  }

  toInfo(task: TaskItem): TaskInfo | NotificationTaskInfo {
    const { id, name, started, action, cancellable, cancellationTokenSourceId } = task;
    // The page gets the action's label only, and runs the action by sending back the task's id.
    const info = { id, name, started, action: action?.name, cancellable, cancellationTokenSourceId };
    if (task instanceof NotificationTask) {
      const { body, markdownActions, type } = task;
      // A notification's status is derived from its type: "error" gives failure, the other types
      // success. The task's own status field is not consulted.
      return {
        ...info,
        state: 'completed',
        status: type === 'error' ? 'failure' : 'success',
        type,
        body,
        markdownActions,
      };
    }
    const { state, status, progress, error } = task;
    return { ...info, state, status, progress, error };
  }

  #now(): number {
    return this.host.now().getTime();
  }

  #setStatusBarEntry(highlight: boolean): void {
    this.statusBarRegistry.setEntry('tasks', {
      tooltip: 'Tasks',
      iconClass: 'fa fa-bell',
      command: SHOW_COMMAND,
      highlight,
    });
  }
}
