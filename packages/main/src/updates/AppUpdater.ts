/*
 * Drives application updates from check to restart and shows the outcome in the status bar, in
 * dialogs and to the page. Once init has run, a check at start and then one per interval make the
 * updater send notices, whose handlers set the available version and the download state. The
 * update command reads these two fields to choose its dialog: an offer to download, a request to
 * wait or an offer to restart. A download starts only from that dialog, and its progress flows
 * back through the notices into the task shown to the user.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { MessageBoxButton } from '@velkor-desktop/core-api/message-box';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { Updater } from '@velkor-desktop/shell/Updater';
import { inject, injectable } from 'inversify';
import { gte, valid } from 'semver';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { MessageBox } from '../dialogs/MessageBox.ts';
import { Host } from '../host/Host.ts';
import { isLinux } from '../host/platform.ts';
import { ShellType } from '../host/ShellType.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { type StatusBarEntryOptions, StatusBarRegistry } from '../statusbar/StatusBarRegistry.ts';
import { runAsTask } from '../tasks/runAsTask.ts';
import type { TaskItem } from '../tasks/TaskItem.ts';
import { TaskManager } from '../tasks/TaskManager.ts';
import { ReleaseNotesReader } from './ReleaseNotesReader.ts';
import {
  APP_UPDATE,
  DISABLE_DIFFERENTIAL_DOWNLOAD,
  REMINDER,
  UPDATE_COMMAND,
  updateSettings,
} from './updateSettings.ts';

/**
 * In milliseconds: 12 hours, or 43,200,000.
 */
const CHECK_INTERVAL = 12 * 60 * 60 * 1000;
const VERSION_COMMAND = 'version';

/**
 * The order of the buttons matters: #update takes a dropdownIndex of 1 for "Don't show again",
 * while index 0 changes nothing, so that the reminder comes back.
 */
const LATER: MessageBoxButton = {
  type: 'dropdownButton',
  heading: 'Later',
  buttons: ['Remind me later', "Don't show again"],
};

/** Who asks for an update: the reminder, the status bar or, without a word, the page. */
type UpdateOrigin = 'startup' | 'status-bar-entry';

/** Tells which version runs and, where the system's packages don't do that, brings newer ones. */
@injectable()
export class AppUpdater {
  /**
   * Starts with "v", as #availableVersion does, and is meant for showing. Comparisons use the bare
   * version of the shell instead.
   */
  readonly #currentVersion: string;
  /**
   * Empty while no newer version is known, otherwise with a leading "v", such as v1.3.0.
   */
  #availableVersion = '';
  /**
   * Goes from none to running when the user accepts, and to done when the file is there. A failure
   * leads from running back to none, which allows another attempt.
   */
  #download: 'none' | 'running' | 'done' = 'none';
  /**
   * Set when a download starts, so that the notices about progress and completion can reach the
   * task from outside #downloadUpdate.
   */
  #downloadTask: TaskItem | undefined;
  #timer: NodeJS.Timeout | undefined;

  constructor(
    @inject(MessageBox) private readonly messageBox: Pick<MessageBox, 'showMessageBox'>,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(StatusBarRegistry) private readonly statusBarRegistry: Pick<StatusBarRegistry, 'setEntry'>,
    @inject(CommandRegistry) private readonly commandRegistry: CommandRegistry,
    @inject(TaskManager) private readonly taskManager: Pick<TaskManager, 'createTask'>,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(ReleaseNotesReader) private readonly releaseNotes: Pick<ReleaseNotesReader, 'openReleaseNotes'>,
    @inject(ShellType) private readonly shell: Pick<Shell, 'app' | 'updater'>,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'name' | 'update'>,
  ) {
    this.#currentVersion = `v${shell.app.getVersion()}`;
  }

  /**
   * Has to run once before the update command can work. The version command and the settings are
   * registered ahead of the early return, so they exist on Linux and with updates switched off
   * too.
   */
  init(): void {
    this.commandRegistry.registerCommand(VERSION_COMMAND, () => this.#showVersion());
    this.configurationRegistry.registerConfigurations([updateSettings(this.host, this.product.name)]);
    const updater = this.#updater;
    // Without an updater, or with updates switched off, there are no listeners, no timer and no
    // update command. The status bar then shows just the running version.
    if (!updater || !this.#getAppUpdateEnabled()) {
      this.#showInStatusBar(false);
      return;
    }
    // Otherwise a check would start the download by itself, before the user has chosen "Update
    // now".
    updater.autoDownload = false;
    const { url } = this.product.update;
    // Without an address of the product's own, the updater keeps the feed it is already configured
    // with.
    if (url) updater.setFeedURL({ provider: 'generic', url });
    // Only an explicit true counts here, so an unset value leaves differential downloads on.
    updater.disableDifferentialDownload = this.#getSetting(DISABLE_DIFFERENTIAL_DOWNLOAD) === true;

    this.commandRegistry.registerCommand(UPDATE_COMMAND, (origin?: UpdateOrigin) =>
      this.#update(updater, origin),
    );
    // The listeners are in place before the first check below, so that none of its notices is
    // missed.
    updater.on('update-available', ({ version }) => this.#onUpdateAvailable(version));
    updater.on('update-not-available', () => this.#onUpdateNotAvailable());
    updater.on('error', error => this.#onUpdateError(error));
    updater.on('download-progress', ({ percent }) => this.#onUpdateDownloadProgress(percent));
    updater.on('update-downloaded', ({ version, downloadedFile }) => {
      console.debug(`The update file has been downloaded to ${downloadedFile}`);
      void this.#onUpdateDownloaded(updater, version);
    });
    void this.#checkForUpdates(updater);
    this.#timer = setInterval(() => this.#checkForUpdates(updater), CHECK_INTERVAL);
  }

  dispose(): void {
    clearInterval(this.#timer);
  }

  /**
   * Answers from what the last checks have left in #availableVersion and starts no check itself.
   * The setting is read anew at each call, so switching it off takes effect here at once.
   */
  updateAvailable(): boolean {
    if (this.#getAppUpdateEnabled()) return this.#availableVersion !== '';
    console.log(`Application update is disabled with ${APP_UPDATE} settings`);
    return false;
  }

  /** On Linux, the system's packages bring new versions. */
  get #updater(): Updater | undefined {
    return isLinux(this.host) ? undefined : this.shell.updater;
  }

  #getAppUpdateEnabled(): boolean {
    // A value that is not set counts as enabled; only an explicit false switches updates off.
    return this.#getSetting(APP_UPDATE) !== false;
  }

  #getSetting(key: string): unknown {
    return this.configurationRegistry.getConfiguration().get(key);
  }

  /** What is found shows through the updater's notices. */
  async #checkForUpdates(updater: Updater): Promise<void> {
    try {
      const result = await updater.checkForUpdates();
      // It doesn't look for updates of an application that isn't installed, and sends no notice either.
      if (!result) this.#showInStatusBar(false);
      // Without a result this is empty, which is no valid version, so the comparison below is
      // skipped and #availableVersion is cleared.
      const version = result?.updateInfo.version ?? '';
      const current = this.shell.app.getVersion();
      // With 1.3.0 running and 1.3.0 found, the field stays as it is. With 1.2.0 running, it
      // becomes v1.3.0. A version that semver can't parse is not compared but taken as available.
      if (valid(current) && valid(version) && gte(current, version)) return;
      this.#availableVersion = version && `v${version}`;
    } catch (error: unknown) {
      console.error('unable to check for updates', error);
    }
  }

  #onUpdateAvailable(version: string): void {
    // Must be set before the command runs, since #update reads the version for its dialog from
    // this field.
    this.#availableVersion = `v${version}`;
    this.#announce(true);
    // The periodic checks come through here too, not only the one at the start. With any other
    // value the user learns of the update from the status bar and the page alone.
    if (this.#getSetting(REMINDER) !== 'startup') return;
    this.commandRegistry.executeCommand(UPDATE_COMMAND, 'startup').catch((error: unknown) => {
      console.error('Something went wrong while executing update command', error);
    });
  }

  #onUpdateNotAvailable(): void {
    this.#download = 'none';
    this.#availableVersion = '';
    this.#announce(false);
  }

  #onUpdateError(error: Error): void {
    // A finished download stays done: its file can still be installed, even if a later check
    // fails.
    if (this.#download === 'running') this.#download = 'none';
    if (error.message.includes('No published versions on GitHub')) {
      console.log('Cannot check for updates, no published versions on GitHub');
    }
    console.error('unable to check for updates', error);
    this.#announce(false);
  }

  #onUpdateDownloadProgress(percent: number): void {
    // A progress of 41.6 is shown as 42. Notices that come before there is a task are dropped.
    if (this.#downloadTask) this.#downloadTask.progress = Math.round(percent);
  }

  async #onUpdateDownloaded(updater: Updater, version: string): Promise<void> {
    // Set before the dialog opens, so that an update command given meanwhile offers the restart
    // instead of a second download.
    this.#download = 'done';
    if (this.#downloadTask) {
      this.#downloadTask.progress = 100;
      this.#downloadTask.name = `Update v${version} downloaded`;
      this.#downloadTask.status = 'success';
    }
    // The listener doesn't wait for this method, so a dialog that fails must be handled here.
    try {
      const { name } = this.product;
      await this.#offerRestart(
        updater,
        `${name} ${version} has been downloaded. Restart now to apply the update?`,
      );
    } catch (error: unknown) {
      console.error('unable to show message box', error);
    }
  }

  /**
   * Used right after a download and again by the update command, if the user has first answered
   * "Cancel". The cancelId is the index of that button, so closing the dialog counts as declining.
   */
  async #offerRestart(updater: Updater, message: string): Promise<void> {
    const { response } = await this.messageBox.showMessageBox({
      type: 'info',
      title: `Restart ${this.product.name}?`,
      message,
      buttons: ['Restart', 'Cancel'],
      cancelId: 1,
    });
    // The answer's own work comes to its end first.
    if (response === 'Restart') setImmediate(() => updater.quitAndInstall());
  }

  /**
   * The line about no update appears only where there is an updater and no newer version is known.
   * On Linux it is left out, since nothing has been checked there.
   */
  async #showVersion(): Promise<void> {
    const { response } = await this.messageBox.showMessageBox({
      type: 'info',
      title: 'View Version',
      message: `Using version ${this.#currentVersion}`,
      ...(this.#updater && !this.#availableVersion && { detail: 'No update available' }),
      buttons: ['View Release Notes'],
    });
    if (response !== 'View Release Notes') return;
    // The setting is stored before the page is told to show the notes, so that the page finds the
    // new value if it reads it then.
    await this.configurationRegistry.updateConfigurationValue('releaseNotesBanner.show', 'show');
    this.apiSender.send('show-release-notes');
  }

  /**
   * The download state is looked at first, because the offer to download only makes sense while
   * nothing is running or done.
   */
  async #update(updater: Updater, origin?: UpdateOrigin): Promise<void> {
    const { name } = this.product;
    if (this.#download === 'done') {
      await this.#offerRestart(updater, 'An update has been downloaded. Restart now to apply it?');
      return;
    }
    if (this.#download === 'running') {
      await this.messageBox.showMessageBox({
        type: 'info',
        title: `Update ${name}`,
        message: 'An update is being downloaded. Please wait for it to complete.',
        buttons: ['Dismiss'],
      });
      return;
    }
    // Kept for the whole dialog: a check that ends while it is open may change the field, but the
    // user gets the notes and messages for the version that was offered.
    const version = this.#availableVersion;
    // The reminder has "Later" with its dropdown as third button and no cancelId. From the status
    // bar or the page, the third button is "Cancel", at index 2.
    const { response, dropdownIndex } = await this.messageBox.showMessageBox({
      type: 'info',
      title: `Update ${name}?`,
      message: `A new version ${version} of ${name} is available. Do you want to update your current version ${this.#currentVersion}?`,
      buttons: ['Update now', "What's new", origin === 'startup' ? LATER : 'Cancel'],
      ...(origin !== 'startup' && { cancelId: 2 }),
    });
    if (response === 'Update now') await this.#downloadUpdate(updater, version);
    // The reader puts the "v" into the release address itself, so v1.3.0 is passed as 1.3.0.
    if (response === "What's new") await this.releaseNotes.openReleaseNotes(version.replace(/^v/, ''));
    if (response === 'Later' && dropdownIndex === 1) await this.#stopReminding();
  }

  /**
   * Stops the dialog that opens by itself; checks go on and the status bar still announces
   * updates. If the setting can't be stored, that is only logged and the reminder stays.
   */
  async #stopReminding(): Promise<void> {
    try {
      await this.configurationRegistry.updateConfigurationValue(REMINDER, 'never');
    } catch (error: unknown) {
      console.error('Something went wrong while trying to update update.reminder preference', error);
    }
  }

  async #downloadUpdate(updater: Updater, version: string): Promise<void> {
    // Another dialog may have asked the same.
    if (this.#download !== 'none') return;
    // Set before the first await, so that a second call finds it and returns.
    this.#download = 'running';
    try {
      await runAsTask(this.taskManager, {
        title: `Downloading ${version} update`,
        run: task => {
          this.#downloadTask = task;
          task.progress = 0;
          return updater.downloadUpdate();
        },
        describe: error => `Unable to download ${version} update: ${error}`,
      });
    } catch (error: unknown) {
      // Back to none, so that the update command offers the download again.
      this.#download = 'none';
      console.error('Update error: ', error);
      await this.messageBox.showMessageBox({
        type: 'error',
        title: 'Update Failed',
        message: `An error occurred while trying to update to version ${version}. See the developer console for more information.`,
        buttons: ['Dismiss'],
      });
    }
  }

  /**
   * Keeps the status bar and the page in step: both learn the same answer.
   */
  #announce(isAvailable: boolean): void {
    this.#showInStatusBar(isAvailable);
    this.apiSender.send('app-update-available', isAvailable);
  }

  #showInStatusBar(isAvailable: boolean): void {
    const entry: StatusBarEntryOptions = isAvailable
      ? {
          tooltip: 'Update available',
          iconClass: 'fa fa-exclamation-triangle',
          command: UPDATE_COMMAND,
          commandArgs: 'status-bar-entry' satisfies UpdateOrigin,
        }
      : { tooltip: `Using version ${this.#currentVersion}`, command: VERSION_COMMAND };
    // Both states use the same entry id and the text is the running version in either case; the
    // tooltip, icon, command and highlight tell them apart.
    this.statusBarRegistry.setEntry('version', {
      ...entry,
      text: this.#currentVersion,
      highlight: isAvailable,
    });
  }
}
