import type { TaskInfo } from '@velkor-desktop/core-api/task-info';

/** A running task, unless the fields say otherwise. */
export function sampleTask(fields: Partial<TaskInfo> = {}): TaskInfo {
  return {
    id: 'task-1',
    name: 'Pulling redis',
    started: Date.now(),
    state: fields.status && fields.status !== 'in-progress' ? 'completed' : 'running',
    status: 'in-progress',
    cancellable: false,
    ...fields,
  };
}
