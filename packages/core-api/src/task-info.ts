import type { TASK_STATUSES } from './index.ts';
import type { NotificationType } from './notification.ts';

export type TaskState = 'running' | 'completed';

export type TaskStatus = (typeof TASK_STATUSES)[number];

/** A long operation as the task manager shows it. */
export interface TaskInfo {
  id: string;
  name: string;
  /** Milliseconds since the Unix epoch. */
  started: number;
  state: TaskState;
  status: TaskStatus;
  /** A percentage. */
  progress?: number;
  error?: string;
  /** The name of what the task's button does. */
  action?: string;
  cancellable: boolean;
  /** The token source that cancels the operation. */
  cancellationTokenSourceId?: number;
  /** Only a notification has one. */
  type?: NotificationType;
}

/** A notification, which the task manager lists as a completed task. */
export interface NotificationTaskInfo extends TaskInfo {
  state: 'completed';
  status: 'success' | 'failure';
  type: NotificationType;
  body: string;
  markdownActions?: string;
}
