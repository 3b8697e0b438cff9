/*
 * Checks the task manager through what the page would hear: the recorded events for tasks created,
 * updated and removed, and the bell in the status bar. Each test starts with a new manager, so
 * numbering begins at 1. Several tests depend on the throttle, which lets a first change through
 * at once, holds back close followers for 50 ms and never delays a change of state.
 */
import { setImmediate, setTimeout } from 'node:timers/promises';
import type { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import type { TaskManager } from './TaskManager.ts';

let taskManager: TaskManager;
let apiSender: RecordingApiSender;
let services: Awaited<ReturnType<typeof createTestTaskManager>>;

beforeEach(async () => {
  services = await createTestTaskManager();
  ({ taskManager, apiSender } = services);
});

// The second id is notification-2, not notification-1, and its default title uses the same number.
// Its status comes from the type "error".
test('tasks and notifications share one count', () => {
  taskManager.createTask();
  taskManager.createNotificationTask({ body: 'Ready', type: 'error' });
  expect(apiSender.dataOf('task-created')).toMatchObject([
    { id: 'task-1', name: 'Task 1', state: 'running', status: 'in-progress', cancellable: false },
    { id: 'notification-2', name: 'Task 2', state: 'completed', status: 'failure', body: 'Ready' },
  ]);
});

test.each([
  [{ cancellable: true }, 'cancellable task requires a cancellationTokenSourceId'],
  [{ cancellationTokenSourceId: 1 }, 'cancellationTokenSourceId is only allowed for cancellable tasks'],
])('refuses %j before the page hears of a task', (options, message) => {
  expect(() => taskManager.createTask(options)).toThrow(message);
  expect(apiSender.dataOf('task-created')).toEqual([]);
});

describe('changes of a task', () => {
  test('an end reaches the page at once, as one change, however close it follows', () => {
    const done = taskManager.createTask();
    done.progress = 90;
    // This follows the progress within the interval, and goes out at once only because the state
    // turns from running to completed.
    done.status = 'canceled';
    const failed = taskManager.createTask();
    // Setting the error changes the state and the status in the same step, so one event carries
    // all three.
    failed.error = 'no space left';
    expect(apiSender.dataOf('task-updated')).toMatchObject([
      { id: 'task-1', progress: 90, state: 'running' },
      { id: 'task-1', state: 'completed', status: 'canceled' },
      { id: 'task-2', state: 'completed', status: 'failure', error: 'no space left' },
    ]);
  });

  test('ten thousand reports become a few events, of which the first and the last are prompt', async () => {
    const task = taskManager.createTask();
    const start = Date.now();
    for (let step = 1; step <= 10_000; step++) {
      task.name = `Step ${step}`;
      if (step === 1) expect(apiSender.dataOf('task-updated')).toMatchObject([{ name: 'Step 1' }]);
      // Gives the throttle's timer a chance to fire; a loop that never yields would block it until
      // the end.
      if (step % 100 === 0) await setImmediate();
    }
    const duration = Date.now() - start;
    await vi.waitFor(
      () => expect(apiSender.dataOf('task-updated').at(-1)).toMatchObject({ name: 'Step 10000' }),
      { timeout: 500, interval: 5 },
    );
    // At most one event per 50 ms, plus one for the prompt start and one for the change still
    // waiting at the end: a loop of 500 ms may cause 12.
    expect(apiSender.dataOf('task-updated').length).toBeLessThanOrEqual(duration / 50 + 2);
  });

  test('a change that waits does not bring a removed task back', async () => {
    const task = taskManager.createTask();
    task.name = 'first';
    task.name = 'second';
    // At this point "first" has been sent and "second" is waiting. Disposal drops the waiting
    // update, but the removal event still carries the newer name.
    task.dispose();
    task.name = 'third';
    // Twice the throttle's interval, so a timer left running would have shown itself.
    await setTimeout(100);
    expect(apiSender.dataOf('task-updated')).toHaveLength(1);
    expect(apiSender.dataOf('task-removed')).toMatchObject([{ id: 'task-1', name: 'second' }]);
  });
});

test('clearing leaves running tasks, and removes every other once', () => {
  const running = taskManager.createTask();
  taskManager.createTask().status = 'success';
  // A notification counts as completed from the start, so clearing takes it along.
  taskManager.createNotificationTask({});
  taskManager.clearTasks();
  expect(apiSender.dataOf('task-removed')).toMatchObject([{ id: 'task-2' }, { id: 'notification-3' }]);
  expect(taskManager.getTask('task-1')).toBe(running);
  expect(() => taskManager.getTask('task-2')).toThrow('task with id task-2 does not exist.');
});

test('runs the action of a task, and passes on its failure', async () => {
  const execute = vi.fn(() => Promise.reject(new Error('page is gone')));
  const task = taskManager.createTask({ action: { name: 'View', execute } });
  // The caller gets the action's own rejection, not a wrapped one.
  await expect(taskManager.execute('task-1')).rejects.toThrow('page is gone');
  expect(execute).toHaveBeenCalledWith(task);

  taskManager.createTask({ title: 'Pull' });
  await expect(taskManager.execute('task-2')).rejects.toThrow(
    'task with id task-2 (Pull) does not have an action.',
  );
});

test('the bell is marked from a new task until the tasks are looked at', async () => {
  const isMarked = (): unknown => services.statusBarRegistry.getStatusBarEntries()[0]?.entry.highlight;
  expect(isMarked()).toBe(false);
  taskManager.createTask();
  expect(isMarked()).toBe(true);
  // Showing the task manager is what counts as looking at the tasks.
  await services.commandRegistry.executeCommand('show-task-manager');
  expect(isMarked()).toBe(false);
  expect(apiSender.dataOf('toggle-task-manager')).toHaveLength(1);
});
