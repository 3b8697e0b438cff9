/*
 * Answers the page's requests about CLI tools. Listing tools and selecting versions go straight to
 * the registry, while updating, installing and uninstalling share one path: it looks the tool up,
 * opens the log stream for the caller's loggerId and runs the registry's method inside a task. The
 * page thus gets its log lines through the stream, and the task carries the title and the error
 * message.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { cliTools } from '@velkor-desktop/core-api/bridge/cliTools';
import type { CliToolInfo } from '@velkor-desktop/core-api/cli-tool-info';
import { getLogHandler } from '../ipc/getLogHandler.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { PageStreams, StreamName } from '../ipc/PageStreams.ts';
import type { NavigationManager } from '../navigation/NavigationManager.ts';
import type { TaskConnectionHelper } from '../tasks/TaskConnectionHelper.ts';
import type { CliToolRegistry } from './CliToolRegistry.ts';

export function handleCliToolRequests(
  requests: PageRequests,
  registry: CliToolRegistry,
  tasks: TaskConnectionHelper,
  navigationManager: Pick<NavigationManager, 'navigateToCliTools'>,
  streams: PageStreams,
): void {
  // The operation names both the stream to open and the registry method to call, so the two have
  // to keep the same name.
  const run = async (
    operation: StreamName<typeof cliTools>,
    id: string,
    loggerId: number,
    verb: string,
    title: (tool: CliToolInfo) => string,
  ): Promise<void> => {
    // Looked up before the stream is opened, so an unknown id rejects without leaving a task
    // behind.
    const tool = registry.getCliToolInfos().find(tool => tool.id === id);
    if (!tool) throw new Error(`cannot find cli tool with id ${id}`);
    await tasks.withTask({
      logger: getLogHandler(streams.open(cliTools, operation, loggerId)),
      title: title(tool),
      actionName: 'goto task >',
      navigateToTask: async () => navigationManager.navigateToCliTools(),
      // The registry gets just the id and the logger; a version from the page goes into the title.
      execute: logger => registry[operation](id, logger),
      executeErrorMsg: error => `Something went wrong while trying to ${verb} ${tool.name}: ${error}`,
    });
  };

  const handlers: HandlersOf<typeof cliTools> = {
    getCliToolInfos: () => registry.getCliToolInfos(),
    selectCliToolVersionToUpdate: id => registry.selectCliToolVersionToUpdate(id),
    selectCliToolVersionToInstall: (id, latest) => registry.selectCliToolVersionToInstall(id, latest),
    updateCliTool: (id, newVersion, loggerId) =>
      run('updateCliTool', id, loggerId, 'update', ({ name }) => `Updating ${name} to v${newVersion}`),
    installCliTool: (id, version, loggerId) => {
      // A missing or empty version reads as "latest", and 1.2.0 as "v1.2.0".
      const label = version ? `v${version}` : 'latest';
      return run('installCliTool', id, loggerId, 'install', ({ name }) => `Installing ${name} ${label}`);
    },
    uninstallCliTool: (id, loggerId) => {
      const title = ({ name, version }: CliToolInfo) => `Uninstalling ${name} v${version}`;
      return run('uninstallCliTool', id, loggerId, 'uninstall', title);
    },
  };
  requests.answer(cliTools, handlers);
}
