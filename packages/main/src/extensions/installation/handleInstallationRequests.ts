/*
 * Answers the requests to install an extension from an image and to update one. An installation
 * streams its log lines back under the `callerId` of the request and closes with either `end` or
 * `error`; an update just returns the updater's promise.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { extensionInstaller } from '@velkor-desktop/core-api/bridge/extensionInstaller';
import { extensionUpdates } from '@velkor-desktop/core-api/bridge/extensionUpdates';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { PageStreams } from '../../ipc/PageStreams.ts';
import type { ExtensionInstaller } from './ExtensionInstaller.ts';
import type { ExtensionsUpdater } from './ExtensionsUpdater.ts';

export function handleInstallationRequests(
  requests: PageRequests,
  installer: Pick<ExtensionInstaller, 'installFromImage'>,
  updater: Pick<ExtensionsUpdater, 'updateExtension'>,
  streams: PageStreams,
): void {
  const installations: HandlersOf<typeof extensionInstaller> = {
    extensionInstallFromImage: async (image, callerId, catalogId) => {
      const { send } = streams.open(extensionInstaller, 'extensionInstallFromImage', callerId);
      try {
        const result = await installer.installFromImage(image, line => void send('log', line), catalogId);
        // The result goes as one more log line, since `end` carries nothing.
        void send('log', result);
        void send('end');
      } catch (error: unknown) {
        // A failed installation ends here: the page gets the message on its stream, and nothing is
        // thrown on.
        void send('error', messageOf(error));
      }
    },
  };
  requests.answer(extensionInstaller, installations);
  requests.answer(extensionUpdates, {
    // Without the third argument the update counts as a manual one.
    updateExtension: (id: string, ociUri: string) => updater.updateExtension(id, ociUri),
  });
}
