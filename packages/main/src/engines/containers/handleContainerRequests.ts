import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { containers } from '@velkor-desktop/core-api/bridge/containers';
import { Uri } from '@velkor-desktop/core-api/uri';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { SendToPage } from '../../ipc/SendToPage.ts';
import { unite } from '../../ipc/unite.ts';
import { runAsTask } from '../../tasks/runAsTask.ts';
import type { ContainerProviderRegistry } from '../ContainerProviderRegistry.ts';
import type { PageServices } from '../PageServices.ts';
import { PageLogs } from './PageLogs.ts';
import { PageStatistics } from './PageStatistics.ts';
import { PageTerminals } from './PageTerminals.ts';

/** Answers the page's requests about containers. */
export function handleContainerRequests(
  requests: PageRequests,
  registry: ContainerProviderRegistry,
  { taskManager, cancellationTokenRegistry, dialogRegistry }: PageServices,
  send: SendToPage,
): void {
  const { connections, containerListings, containers: operations, commands } = registry;
  const logs = new PageLogs(requests, send, registry.logs, cancellationTokenRegistry);
  const statistics = new PageStatistics(send, registry.stats);
  const shells = new PageTerminals(requests, send, 'shellInContainer', (...args) =>
    commands.shellInContainer(...args),
  );
  const attachments = new PageTerminals(requests, send, 'attachContainer', (...args) =>
    registry.attachments.attachContainer(...args),
  );

  const describe =
    (doing: string) =>
    (error: unknown): string =>
      `Something went wrong while trying to ${doing} container: ${error}`;
  const openFolder = async (path: string): Promise<void> => {
    try {
      await dialogRegistry.openDialog({ defaultUri: Uri.file(path) });
    } catch (error: unknown) {
      console.error('Error opening dialog', error);
    }
  };

  requests.answer(containers, unite(operations, containerListings, connections, registry.stats), {
    createAndStartContainer: (engineId, options) => operations.createContainer(engineId, options),
    exportContainer: (engineId, options) =>
      runAsTask(taskManager, {
        title: `Exporting ${options.id.replace(/^sha256:/, '').slice(0, 12)}`,
        action: { name: 'Open folder', execute: () => openFolder(options.outputTarget) },
        run: () => operations.exportContainer(engineId, options),
        describe: describe('export'),
      }),
    importContainer: options =>
      runAsTask(taskManager, {
        title: `Importing ${options.imageTag || 'container'}`,
        run: () => operations.importContainer(options),
        describe: describe('import'),
      }),

    logsContainer: logs.open,
    getContainerStats: (engineId, id, callerId) => statistics.open(engineId, id, callerId),
    shellInContainer: (engineId, id, callerId) => shells.open(engineId, id, callerId),
    shellInContainerSend: (callerId, data) => shells.find(callerId)?.write(data),
    shellInContainerResize: (callerId, width, height) => shells.find(callerId)?.resize(width, height),
    attachContainer: (engineId, id, callerId) => attachments.open(engineId, id, callerId),
    attachContainerSend: (callerId, data) => attachments.find(callerId)?.(data),
  } satisfies Partial<HandlersOf<typeof containers>>);

  // The page has no use for this list, but the pages of extensions inside it do.
  requests.ipcHandle('container-provider-registry:listSimpleContainers', () =>
    containerListings.listSimpleContainers(),
  );
}
