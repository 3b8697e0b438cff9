/*
 * Hands one list of tasks after another to `follow` and checks which toasts a real `ToastList`
 * then holds, each as the name and status of its task, the newest first. The timers are faked, and
 * `Date.now()` with them, so a task can run for minutes without any waiting.
 */
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sampleTask } from '../testing/sampleTask.ts';
import { TaskToasts } from './TaskToasts.ts';
import { ToastList } from './ToastList.ts';

let toasts: ToastList;
let taskToasts: TaskToasts;

const shown = (): string[] => get(toasts).map(({ task }) => `${task?.name} ${task?.status}`);

beforeEach(() => {
  vi.useFakeTimers();
  toasts = new ToastList();
  taskToasts = new TaskToasts(toasts);
});
afterEach(() => {
  vi.useRealTimers();
});

// The limit is 60 seconds: 30 are too few for a further toast, 90 are enough.
test.each([
  [30, 0],
  [90, 1],
])('a task that ends after %d seconds shows %d further toasts, whatever comes later', (seconds, further) => {
  const running = sampleTask({ name: 'Build' });
  const done = sampleTask({ name: 'Build', status: 'success', started: running.started });
  taskToasts.follow([running]);
  expect(shown()).toEqual(['Build in-progress']);
  // Empties only the list; the task stays known, so a toast that shows later is a further one.
  toasts.clear();

  vi.advanceTimersByTime(seconds * 1000);
  taskToasts.follow([done]);
  vi.advanceTimersByTime(120_000);
  taskToasts.follow([done, sampleTask({ id: 'task-2', name: 'Pull' })]);
  // The copy is another object and so an update, but its end has been dealt with already. "Pull"
  // is missing here, which takes its toast away.
  taskToasts.follow([{ ...done }]);
  expect(shown()).toEqual(Array(further).fill('Build success'));
});

test('a toast follows its task, and goes with it', () => {
  const build = sampleTask({ name: 'Build' });
  const pull = sampleTask({ id: 'task-2', name: 'Pull' });
  taskToasts.follow([build, pull]);
  taskToasts.follow([pull, { ...build, state: 'completed', status: 'failure' }]);
  // "Build" was announced first and so stands last; a change leaves a toast in its place.
  expect(shown()).toEqual(['Pull in-progress', 'Build failure']);
  taskToasts.follow([pull]);
  expect(shown()).toEqual(['Pull in-progress']);
});

test('of hundreds of tasks at once, only as many newest have a toast as a screen has room for', () => {
  const tasks = Array.from({ length: 300 }, (_, index) =>
    sampleTask({ id: `${index}`, name: `Pull ${index}` }),
  );
  taskToasts.follow(tasks);
  // Each new toast goes to the front and the oldest beyond 50 drop out, which leaves those of 299
  // down to 250.
  expect(shown()[0]).toBe('Pull 299 in-progress');
  expect(shown()).toHaveLength(50);
});

test('a page that is loaded again tells only of what has not ended before', () => {
  const earlier = { started: Date.now() - 1000 };
  const failed = sampleTask({ id: 'task-1', name: 'Pull', status: 'failure', ...earlier });
  const build = sampleTask({ id: 'task-2', name: 'Build', ...earlier });
  taskToasts = new TaskToasts(toasts, Date.now());
  taskToasts.follow([failed, build]);
  // "Push" starts at the very moment of the reload, not before it, and so gets its toast although
  // it has ended.
  taskToasts.follow([{ ...failed }, build, sampleTask({ id: 'task-3', name: 'Push', status: 'failure' })]);
  expect(shown()).toEqual(['Push failure', 'Build in-progress']);
});
