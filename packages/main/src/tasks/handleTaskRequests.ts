/*
 * Connects the page's requests about tasks and cancellation to the task manager and the token
 * registry.
 */
import { cancellation } from '@velkor-desktop/core-api/bridge/cancellation';
import { tasks } from '@velkor-desktop/core-api/bridge/tasks';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';
import type { TaskManager } from './TaskManager.ts';

export function handleTaskRequests(
  requests: PageRequests,
  taskManager: TaskManager,
  cancellationTokenRegistry: CancellationTokenRegistry,
): void {
  requests.answer(tasks, taskManager, {
    // Disposing is enough, as the manager listens for it and removes the task; an unknown id
    // throws.
    clearTask: (taskId: string) => taskManager.getTask(taskId).dispose(),
    executeTask: (taskId: string) => taskManager.execute(taskId),
  });
  requests.answer(cancellation, cancellationTokenRegistry, {
    getCancellableTokenSource: () => cancellationTokenRegistry.createCancellationTokenSource(),
    // An id that was not given out is ignored.
    cancelToken: (id: number) => cancellationTokenRegistry.cancel(id),
  });
}
