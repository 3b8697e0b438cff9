/*
 * Connects the page's requests about containers, pods, images, volumes, networks and secrets to
 * the registry. Simple requests go to the registry's methods, while exports and imports are
 * wrapped in a task. Logs, statistics, pulls and terminals go through helpers that answer over
 * `send`, as they have more to report than one result. For terminals the page's caller id links
 * the requests: `open` comes first, and later input finds its terminal by the same id.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { containers } from '@velkor-desktop/core-api/bridge/containers';
import { engineSecrets } from '@velkor-desktop/core-api/bridge/engineSecrets';
import { images } from '@velkor-desktop/core-api/bridge/images';
import { networks } from '@velkor-desktop/core-api/bridge/networks';
import { pods } from '@velkor-desktop/core-api/bridge/pods';
import { volumes } from '@velkor-desktop/core-api/bridge/volumes';
import { Uri } from '@velkor-desktop/core-api/uri';
import type { DialogRegistry } from '../dialogs/DialogRegistry.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { SendToPage } from '../ipc/SendToPage.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import type { TaskOptions } from '../tasks/TaskItem.ts';
import type { TaskManager } from '../tasks/TaskManager.ts';
import type { ContainerProviderRegistry } from './ContainerProviderRegistry.ts';
import { PageLogs } from './page/PageLogs.ts';
import { PagePulls } from './page/PagePulls.ts';
import { PageStatistics } from './page/PageStatistics.ts';
import { PageTerminals } from './page/PageTerminals.ts';

interface Services {
  taskManager: Pick<TaskManager, 'createTask'>;
  cancellationTokenRegistry: CancellationTokenRegistry;
  dialogRegistry: Pick<DialogRegistry, 'openDialog'>;
}

/** Answers the page's requests about engines. */
export function handleContainerRequests(
  requests: PageRequests,
  registry: ContainerProviderRegistry,
  { taskManager, cancellationTokenRegistry, dialogRegistry }: Services,
  send: SendToPage,
): void {
  // Created once for all requests and not per request, since what a helper remembers under a
  // caller id must still be there at the next one.
  const logs = new PageLogs(requests, send, registry, cancellationTokenRegistry);
  const statistics = new PageStatistics(send, registry);
  const pulls = new PagePulls(send, registry, taskManager, cancellationTokenRegistry);
  // Shells and attachments have separate instances, so a caller id is looked up only among
  // terminals of its own kind.
  const shells = new PageTerminals(requests, send, 'shellInContainer', registry.shellInContainer);
  const attachments = new PageTerminals(requests, send, 'attachContainer', registry.attachContainer);

  // Runs an operation under a new task and settles the task with its outcome.
  const runAsTask = async (doing: string, options: TaskOptions, run: () => Promise<void>): Promise<void> => {
    const task = taskManager.createTask(options);
    try {
      await run();
      task.status = 'success';
    } catch (error: unknown) {
      // If an export rejects with `new Error('disk full')`, the task's error ends in "trying to
      // export container: Error: disk full".
      task.error = `Something went wrong while trying to ${doing} container: ${error}`;
      // Thrown on so that the request fails too; otherwise the page would take the operation for
      // done.
      throw error;
    }
  };
  const openFolder = async (path: string): Promise<void> => {
    try {
      await dialogRegistry.openDialog({ defaultUri: Uri.file(path) });
    } catch (error: unknown) {
      // A dialog that doesn't open is only logged and leaves the result of the export alone.
      console.error('Error opening dialog', error);
    }
  };

  requests.answer(containers, registry, {
    // The page's name for this differs from the registry's, so it is mapped by hand.
    createAndStartContainer: (engineId, options) => registry.createContainer(engineId, options),
    exportContainer: (engineId, options) => {
      // Drops the digest prefix and keeps twelve characters: `sha256:0123456789abcdef` becomes
      // `0123456789ab`.
      const title = `Exporting ${options.id.replace(/^sha256:/, '').slice(0, 12)}`;
      const action = { name: 'Open folder', execute: () => openFolder(options.outputTarget) };
      return runAsTask('export', { title, action }, () => registry.exportContainer(engineId, options));
    },
    // A missing or empty tag gives the title "Importing container".
    importContainer: options =>
      runAsTask('import', { title: `Importing ${options.imageTag || 'container'}` }, () =>
        registry.importContainer(options),
      ),

    logsContainer: logs.open,
    getContainerStats: (engineId, id, callerId) => statistics.open(engineId, id, callerId),
    shellInContainer: (engineId, id, callerId) => shells.open(engineId, id, callerId),
    // Input for a caller id without a shell is dropped silently, for instance when it arrives
    // before `open` has finished.
    shellInContainerSend: (callerId, data) => shells.find(callerId)?.write(data),
    shellInContainerResize: (callerId, width, height) => shells.find(callerId)?.resize(width, height),
    attachContainer: (engineId, id, callerId) => attachments.open(engineId, id, callerId),
    // What is found here is itself the function that writes, whereas a shell is an object with
    // `write` and `resize`.
    attachContainerSend: (callerId, data) => attachments.find(callerId)?.(data),
  } satisfies Partial<HandlersOf<typeof containers>>);

  requests.answerSome(pods, registry);
  requests.answerSome(images, registry, { pullImage: pulls.open });
  requests.answerSome(volumes, registry);
  requests.answerSome(networks, registry);
  requests.answerSome(engineSecrets, registry);
  // The page has no use for this list, but the pages of extensions inside it do.
  requests.ipcHandle('container-provider-registry:listSimpleContainers', () =>
    registry.listSimpleContainers(),
  );
}
