import type { NotificationTaskInfo, TaskInfo } from '../task-info.ts';

export interface TaskEvents {
  'task-created': [task: TaskInfo | NotificationTaskInfo];
  'task-updated': [task: TaskInfo | NotificationTaskInfo];
  'task-removed': [task: TaskInfo | NotificationTaskInfo];
  'toggle-task-manager': [];
  'notifications-updated': [];
}
