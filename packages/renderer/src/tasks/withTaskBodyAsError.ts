import type { NotificationTaskInfo, TaskInfo } from '@velkor-desktop/core-api/task-info';

function hasTaskBody(task: TaskInfo): task is NotificationTaskInfo {
  return 'body' in task;
}

/** What a notification of a failure says is the task's error. */
export function withTaskBodyAsError(task: TaskInfo): TaskInfo {
  return hasTaskBody(task) && task.body && task.status === 'failure' ? { ...task, error: task.body } : task;
}
