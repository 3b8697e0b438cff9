/*
 * Routes what the page asks about containers to the parts of the registry. Plain calls go straight
 * through, exports and imports run as tasks, and output that keeps coming goes through a stream
 * opened under the page's callback id. Shells and attached terminals are also kept by caller id,
 * so that later requests to write, resize or detach find the view that the first request opened.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { containers } from '@velkor-desktop/core-api/bridge/containers';
import { simpleContainers } from '@velkor-desktop/core-api/bridge/dockerDesktopPage';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { Uri } from '@velkor-desktop/core-api/uri';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { PageStreams } from '../../ipc/PageStreams.ts';
import { unite } from '../../ipc/unite.ts';
import { createAbortControllerOnCancellationToken } from '../../tasks/createAbortControllerOnCancellationToken.ts';
import { runAsTask } from '../../tasks/runAsTask.ts';
import type { TerminalView } from '../../terminals/KeptTerminal.ts';
import { PageTerminals } from '../../terminals/PageTerminals.ts';
import type { ContainerProviderRegistry } from '../ContainerProviderRegistry.ts';
import type { PageServices } from '../PageServices.ts';

/** Answers the page's requests about containers. */
export function handleContainerRequests(
  requests: PageRequests,
  registry: ContainerProviderRegistry,
  { taskManager, cancellationTokenRegistry, dialogRegistry }: PageServices,
  streams: PageStreams,
): void {
  const { answers, connections, containerListings, containers: operations } = registry;
  // Both keep open views by caller id but differ in what closing does: a shell's view is hidden,
  // while an attached one is left through an abort signal of its own.
  const shells = new PageTerminals<TerminalView>(view => view.hide());
  const attachments = new PageTerminals<{ write(data: string): void; leave(): void }>(view => view.leave());

  // Takes the verb first and the error later, so each task has its own text: describe('export')
  // gives "Something went wrong while trying to export container: " and then the error's message.
  const describe =
    (doing: string) =>
    (error: unknown): string =>
      `Something went wrong while trying to ${doing} container: ${messageOf(error)}`;
  // A dialog that fails to open is noted in the console and goes no further, since the exported
  // file doesn't depend on it.
  const openFolder = async (path: string): Promise<void> => {
    try {
      await dialogRegistry.openDialog({ defaultUri: Uri.file(path) });
    } catch (error: unknown) {
      console.error('Error opening dialog', error);
    }
  };

  requests.answer(containers, unite(operations, containerListings, connections, answers, registry.stats), {
    createAndStartContainer: (...creation) => operations.createContainer(...creation),
    // The title shows the id without its sha256: prefix, cut to 12 characters.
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

    readPastContainerLog: (engineId, id) => registry.logs.readPast(engineId, id),
    logsContainer: ({ onDataId, containerId: id, cancellableTokenId, ...options }) => {
      const { send, signal } = streams.open(containers, 'logsContainer', onDataId);
      // Two things can end the log: the page's stream, or the cancellation token if there is one
      // for the request. When both exist, the signals are joined and whichever aborts first
      // counts.
      const token = createAbortControllerOnCancellationToken(cancellationTokenRegistry, cancellableTokenId);
      return registry.logs.logsContainer({
        ...options,
        id,
        forTerminal: true,
        callback: (event, text) => send('onData', event, text),
        signal: token ? AbortSignal.any([signal, token.signal]) : signal,
      });
    },
    getContainerStats: async (engineId, id, callerId) => {
      const { send, signal } = streams.open(containers, 'getContainerStats', callerId);
      const statsId = await registry.stats.getContainerStats(
        engineId,
        id,
        stats => send('onData', stats),
        () => send('onEnd'),
      );
      // The id needed for stopping is known once the call has answered, so the listener is added
      // here. It ends this consumer's statistics when the page's stream is aborted.
      signal.addEventListener('abort', () => registry.stats.stopContainerStats(statsId));
      return statsId;
    },
    shellInContainer: (engineId, id, callerId) =>
      shells.open(callerId, streams.open(containers, 'shellInContainer', callerId), viewer =>
        registry.shells.open(id, viewer, listener =>
          registry.commands.shellInContainer(engineId, id, listener),
        ),
      ),
    // Input for a caller without an open view is dropped, as find then gives nothing to write to.
    shellInContainerSend: (callerId, data) => shells.find(callerId)?.write(data),
    shellInContainerResize: (callerId, width, height) => shells.find(callerId)?.resize(width, height),
    shellInContainerDetach: callerId => shells.close(callerId),
    attachContainer: (engineId, id, callerId) =>
      attachments.open(
        callerId,
        streams.open(containers, 'attachContainer', callerId),
        async ({ onData, onError, onEnd }) => {
          // Each view has its own controller, so leaving it ends this attachment and no other.
          const view = new AbortController();
          const { attachments: terminals } = registry;
          const write = await terminals.attachContainer(engineId, id, onData, onError, onEnd, view.signal);
          return { write, leave: () => view.abort() };
        },
      ),
    readTerminalEnd: (...container) => registry.logs.readTerminalEnd(...container),
    attachContainerSend: (callerId, data) => attachments.find(callerId)?.write(data),
    attachContainerDetach: callerId => attachments.close(callerId),
  } satisfies Partial<HandlersOf<typeof containers>>);

  // The page has no use for this list, but the pages of extensions inside it do.
  requests.answer(simpleContainers, {
    listSimpleContainers: (options = {}) => containerListings.listSimpleContainers(undefined, options),
  });
}
