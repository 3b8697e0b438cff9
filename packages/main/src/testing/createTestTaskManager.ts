/*
 * Wires a TaskManager to a real status bar, command registry and configuration on a test host. All
 * of them share one RecordingApiSender, so a test sees what any of them sends in a single place.
 */
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { onTestFinished } from 'vitest';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { product } from '../product/product.ts';
import { StatusBarRegistry } from '../statusbar/StatusBarRegistry.ts';
import { TaskManager } from '../tasks/TaskManager.ts';
import { createTestConfigurationRegistry } from './createTestConfigurationRegistry.ts';
import { createTestHost } from './createTestHost.ts';

/** The application's own task manager, ready for use, and the services that it stands on. */
export async function createTestTaskManager() {
  const apiSender = new RecordingApiSender();
  const statusBarRegistry = new StatusBarRegistry(apiSender);
  const commandRegistry = new CommandRegistry(apiSender, { track: () => {} }, product);
  // Passing the sender replaces the separate one that the configuration registry would otherwise
  // create for itself.
  const configurationRegistry = await createTestConfigurationRegistry({ apiSender });
  const taskManager = new TaskManager(
    apiSender,
    statusBarRegistry,
    commandRegistry,
    configurationRegistry,
    createTestHost(),
  );
  // Initialised before it is returned, so callers must not call `init` again.
  taskManager.init();
  onTestFinished(() => taskManager.dispose());
  return { taskManager, apiSender, statusBarRegistry, commandRegistry, configurationRegistry };
}
