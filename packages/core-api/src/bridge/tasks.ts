import type { NotificationTaskInfo, TaskInfo } from '../task-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const tasks = area('tasks', {
  listTasks: request<[], (TaskInfo | NotificationTaskInfo)[]>('list'),
  /** Removes all that aren't running. */
  clearTasks: request<[], void>('clear-all'),
  clearTask: request<[taskId: string], void>('clear'),
  /** Runs the task's action. */
  executeTask: request<[taskId: string], void>('execute'),
});
