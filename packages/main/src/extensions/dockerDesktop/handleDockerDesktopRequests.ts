/*
 * Connects what pages ask for with the services that do it. Short requests go straight to a
 * service and are answered with its result, while installations and streamed commands report
 * through events as they go on. The window's page manages extensions; the pages of extensions get
 * toasts, dialogs, their backend and commands. It is all set up in one call, and the handlers
 * share the services given to it.
 */
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { contributions } from '@velkor-desktop/core-api/bridge/contributions';
import { dockerDesktopExtensions } from '@velkor-desktop/core-api/bridge/dockerDesktopExtensions';
import {
  COMMAND_STREAM,
  dockerDesktopAdapter,
  dockerPluginAdapter,
} from '@velkor-desktop/core-api/bridge/dockerDesktopPage';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { PageStreams } from '../../ipc/PageStreams.ts';
import type { EmbeddedViews } from '../../window/EmbeddedViews.ts';
import { findMainWindow } from '../../window/findMainWindow.ts';
import type { ContributionManager } from './ContributionManager.ts';
import type { DockerDesktopPluginHost } from './DockerDesktopPluginHost.ts';
import type { DockerPluginAdapter } from './DockerPluginAdapter.ts';
import { handleExtensionVMServiceRequest } from './handleExtensionVMServiceRequest.ts';
import { StreamedCommands } from './StreamedCommands.ts';

/**
 * The shell serves only to find the main window and to open a dialog over it.
 */
interface DockerDesktopServices {
  contributionManager: ContributionManager;
  pluginHost: DockerDesktopPluginHost;
  adapter: DockerPluginAdapter;
  embeddedViews: EmbeddedViews;
  apiSender: ApiSender;
  shell: Pick<Shell, 'dialogs' | 'windows'>;
}

/** Answers the window's page about Docker Desktop extensions, and their own pages. */
export function handleDockerDesktopRequests(
  requests: PageRequests,
  { contributionManager, pluginHost, adapter, embeddedViews, apiSender, shell }: DockerDesktopServices,
  streams: PageStreams,
): void {
  requests.answer(contributions, contributionManager);
  requests.answer(dockerDesktopExtensions, {
    ddExtensionInstall: async (imageName: string, callerId: number) => {
      // Opened for the page that asked, which gets the log lines and then either `end` or `error`.
      const { send } = streams.open(dockerDesktopExtensions, 'ddExtensionInstall', callerId);
      try {
        await contributionManager.refuseDeletionDuring(imageName, () =>
          pluginHost.handlePluginInstall(imageName, line => void send('log', line)),
        );
        void send('end');
      } catch (error: unknown) {
        // A failed installation is told by this event alone: the request itself is answered as if
        // it had gone well.
        void send('error', messageOf(error));
      }
    },
    ddExtensionDelete: (id: string) => contributionManager.deleteExtension(id),
    getDDPreloadPath: () => embeddedViews.addressOfBridge('docker-extension'),
  });

  const pages: HandlersOf<typeof dockerDesktopAdapter> = {
    desktopUIToast: (type, message) => apiSender.send('toast:handler', { type, message }),
    desktopUIshowOpenDialog: async options => {
      // Looked up at each request, since there may be no window at the time.
      const window = findMainWindow(shell);
      if (!window) throw new Error('Browser window is not available');
      return shell.dialogs.showOpenDialog(window, { ...options });
    },
    // Access is asked for each time, so a backend that has stopped since the last request is
    // refused.
    extensionVMServiceRequest: async (extensionId, request) =>
      handleExtensionVMServiceRequest(await contributionManager.getBackendAccess(extensionId), request),
  };
  requests.answer(dockerDesktopAdapter, pages);

  // Starting and aborting have to share this one instance, because it alone knows which commands
  // run.
  const streamedCommands = new StreamedCommands(adapter);
  // Nobody waits for the promise: the output and the exit code go to the sender as events.
  requests.onOneWayRequest(COMMAND_STREAM, ({ sender }, ...message) =>
    streamedCommands.handleExecWithOptions(sender, message),
  );
  const commands: HandlersOf<typeof dockerPluginAdapter> = {
    // The page's options come first: else it could pose as another extension.
    exec: (extensionId, launcher, command, args, options) =>
      adapter.handleExec({ ...options, extensionId, launcher, command, args }),
    // Does nothing if the command has already ended or the id is unknown.
    execAbort: streamId => streamedCommands.abort(streamId),
  };
  requests.answer(dockerPluginAdapter, commands);
}
