import type { TaskInfo } from '@velkor-desktop/core-api/task-info';
import { derived, writable } from 'svelte/store';
import { throttled } from '../stores/throttled.ts';
import { filterTasks } from './filterTasks.ts';
import { withTaskBodyAsError } from './withTaskBodyAsError.ts';

/** The long operations and the notifications, in the order of their last changes. */
export const tasksInfo = writable<TaskInfo[]>([]);
/** The same for what is drawn, as they may change thousands of times a second. */
export const shownTasks = throttled(tasksInfo);
/** What the task manager searches for: free text and words such as `is:failure`. */
export const taskSearchPattern = writable('');
export const filtered = derived([shownTasks, taskSearchPattern], ([tasks, pattern]) =>
  filterTasks(tasks, pattern),
);

function append(task: TaskInfo): void {
  tasksInfo.update(tasks => [...tasks.filter(({ id }) => id !== task.id), withTaskBodyAsError(task)]);
}

window.events.receive('task-created', append);
window.events.receive('task-updated', append);
window.events.receive('task-removed', task =>
  tasksInfo.update(tasks => tasks.filter(({ id }) => id !== task.id)),
);

// The events of a page that has been loaded again don't tell of what was there before.
window.addEventListener('system-ready', async () => {
  try {
    for (const task of await window.listTasks()) append(task);
  } catch (error: unknown) {
    console.error('Unable to list the tasks', error);
  }
});
