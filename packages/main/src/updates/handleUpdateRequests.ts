/*
 * Connects the page's requests about updates and release notes to the objects that answer them.
 * Installing goes through the command registry and so shares the status bar's command.
 */
import { application } from '@velkor-desktop/core-api/bridge/application';
import type { CommandRegistry } from '../commands/CommandRegistry.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { AppUpdater } from './AppUpdater.ts';
import type { ReleaseNotesReader } from './ReleaseNotesReader.ts';
import { UPDATE_COMMAND } from './updateSettings.ts';

export function handleUpdateRequests(
  requests: PageRequests,
  updater: AppUpdater,
  releaseNotes: ReleaseNotesReader,
  commandRegistry: CommandRegistry,
): void {
  requests.answerSome(application, {
    // No origin is passed, so the dialog offers "Cancel" and not the reminder's "Later".
    updateVelkorDesktop: async () => {
      await commandRegistry.executeCommand(UPDATE_COMMAND);
    },
    velkorDesktopUpdateAvailable: () => updater.updateAvailable(),
    velkorDesktopGetReleaseNotes: () => releaseNotes.getReleaseNotes(),
  });
}
