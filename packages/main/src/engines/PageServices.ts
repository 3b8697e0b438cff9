import type { DialogRegistry } from '../dialogs/DialogRegistry.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import type { TaskManager } from '../tasks/TaskManager.ts';

/** What the answers to the page's requests about engines need beside the engines. */
export interface PageServices {
  taskManager: Pick<TaskManager, 'createTask'>;
  cancellationTokenRegistry: CancellationTokenRegistry;
  dialogRegistry: Pick<DialogRegistry, 'openDialog'>;
}
