/*
 * Holds types alone. Three of the services are narrowed by Pick to a single method, so an object
 * with just that method will do in their place; the token registry, the sender and the tracker
 * must be given whole.
 */
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { DialogRegistry } from '../dialogs/DialogRegistry.ts';
import type { UsageTracker } from '../host/UsageTracker.ts';
import type { NavigationManager } from '../navigation/NavigationManager.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import type { TaskManager } from '../tasks/TaskManager.ts';

/** What the answers to the page's requests about engines need beside the engines. */
export interface PageServices {
  taskManager: Pick<TaskManager, 'createTask'>;
  cancellationTokenRegistry: CancellationTokenRegistry;
  dialogRegistry: Pick<DialogRegistry, 'openDialog'>;
  navigationManager: Pick<NavigationManager, 'navigateToImageBuild'>;
  apiSender: ApiSender;
  telemetry: UsageTracker;
}
