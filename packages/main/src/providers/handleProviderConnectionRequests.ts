import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { providerConnections } from '@velkor-desktop/core-api/bridge/providerConnections';
import type {
  ConnectionParameters,
  ProviderConnectionInfo,
} from '@velkor-desktop/core-api/provider-connection-info';
import { getLogHandler, type LogHandler } from '../ipc/getLogHandler.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { PageStreams, StreamName } from '../ipc/PageStreams.ts';
import type { NavigationManager } from '../navigation/NavigationManager.ts';
import type { TaskConnectionHelper } from '../tasks/TaskConnectionHelper.ts';
import type { TerminalView } from '../terminals/KeptTerminal.ts';
import { PageTerminals } from '../terminals/PageTerminals.ts';
import type { ProviderRegistry } from './ProviderRegistry.ts';

type LoggedOperation = Exclude<StreamName<typeof providerConnections>, 'shellInProviderConnection'>;

/** Stand in for the name of a provider that isn't known. */
const typeNames = { container: 'Container', kubernetes: 'Kubernetes', vm: 'VM' } as const;

export function handleProviderConnectionRequests(
  requests: PageRequests,
  providerRegistry: ProviderRegistry,
  tasks: TaskConnectionHelper,
  navigationManager: Pick<
    NavigationManager,
    'navigateToProviderConnection' | 'navigateToProviderTask' | 'navigateToResources'
  >,
  streams: PageStreams,
): void {
  const { connectionOperations: operations, connectionShells } = providerRegistry;
  const shells = new PageTerminals<TerminalView>(view => view.hide());
  const openLog = (operation: LoggedOperation, callerId: number): LogHandler =>
    getLogHandler(streams.open(providerConnections, operation, callerId));

  /** Back to the page's form, or to where the connections are listed if there is none. */
  const openTask = async (internalId: string, taskId: number | undefined): Promise<void> => {
    if (taskId === undefined) navigationManager.navigateToResources();
    else navigationManager.navigateToProviderTask(internalId, taskId);
  };

  const create =
    (operation: LoggedOperation, type: keyof typeof typeNames) =>
    (
      internalId: string,
      parameters: ConnectionParameters,
      loggerId: number,
      tokenId?: number,
      taskId?: number,
    ): Promise<void> =>
      tasks.withTask({
        logger: openLog(operation, loggerId),
        tokenId,
        title: `Creating ${providerRegistry.getProviderInfo(internalId)?.name ?? typeNames[type]} provider`,
        navigateToTask: () => openTask(internalId, taskId),
        execute: (logger, token) =>
          operations.createProviderConnection(type, internalId, parameters, logger, token),
        executeErrorMsg: error => `Something went wrong while trying to create provider: ${error}`,
      });

  const change =
    (
      operation: LoggedOperation,
      doing: 'Starting' | 'Stopping',
      run: typeof operations.startProviderConnection,
    ) =>
    (internalId: string, connection: ProviderConnectionInfo, loggerId: number): Promise<void> =>
      tasks.withTask({
        logger: openLog(operation, loggerId),
        title: `${doing} ${connection.name}`,
        actionName: 'Go to task >',
        navigateToTask: async () => navigationManager.navigateToProviderConnection(internalId, connection),
        execute: logger => run.call(operations, internalId, connection, logger),
        executeErrorMsg: error =>
          `Something went wrong while ${doing.toLowerCase()} container provider: ${error}`,
      });

  const handlers: HandlersOf<typeof providerConnections> = {
    createContainerProviderConnection: create('createContainerProviderConnection', 'container'),
    createKubernetesProviderConnection: create('createKubernetesProviderConnection', 'kubernetes'),
    createVmProviderConnection: create('createVmProviderConnection', 'vm'),
    auditConnectionParameters: (internalId, parameters) =>
      operations.auditConnectionParameters(internalId, parameters),

    startProviderConnectionLifecycle: change(
      'startProviderConnectionLifecycle',
      'Starting',
      operations.startProviderConnection,
    ),
    stopProviderConnectionLifecycle: change(
      'stopProviderConnectionLifecycle',
      'Stopping',
      operations.stopProviderConnection,
    ),
    deleteProviderConnectionLifecycle: (internalId, connection, loggerId) =>
      tasks.withTask({
        logger: openLog('deleteProviderConnectionLifecycle', loggerId),
        title: `Deleting ${connection.name}`,
        actionName: 'Go to resources',
        navigateToTask: async () => navigationManager.navigateToResources(),
        execute: logger => operations.deleteProviderConnection(internalId, connection, logger),
        executeErrorMsg: () => `Something went wrong while trying to delete ${connection.name}`,
      }),
    editProviderConnectionLifecycle: (internalId, connection, parameters, loggerId, tokenId, taskId) =>
      tasks.withTask({
        logger: openLog('editProviderConnectionLifecycle', loggerId),
        tokenId,
        title: `Updating ${connection.name} provider`,
        navigateToTask: () => openTask(internalId, taskId),
        execute: (logger, token) =>
          operations.editProviderConnection(internalId, connection, parameters, logger, token),
        executeErrorMsg: error => `Something went wrong while updating container provider: ${error}`,
      }),

    shellInProviderConnection: (internalId, connection, callerId) =>
      shells.open(
        callerId,
        streams.open(providerConnections, 'shellInProviderConnection', callerId),
        viewer => connectionShells.open(internalId, connection, viewer),
      ),
    shellInProviderConnectionSend: (callerId, data) => shells.find(callerId)?.write(data),
    shellInProviderConnectionResize: (callerId, { cols, rows }) => shells.find(callerId)?.resize(cols, rows),
    // Whoever comes back finds the same shell.
    shellInProviderConnectionClose: callerId => shells.close(callerId),
  };
  requests.answer(providerConnections, handlers);
}
