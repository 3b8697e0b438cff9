/*
 * Carries a user through choosing, downloading and installing a tool, one command for each step.
 * The steps share the chosen release: the check or the user's choice sets it, and the download
 * fetches the newest one if neither has. What a step finds out goes into context values, and its
 * outcome into telemetry. Installing works on the downloaded copy, so it needs a download before
 * it.
 */
import { commands, context, env, type TelemetryLogger, window } from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { installBinaryToSystem } from './installBinaryToSystem.ts';
import type { ManagedTool } from './ManagedTool.ts';
import type { SystemWideState } from './SystemWideState.ts';
import type { ToolDescription } from './ToolDescription.ts';
import type { ToolDownload } from './ToolDownload.ts';
import type { ToolFinder } from './ToolFinder.ts';
import type { ToolRelease } from './ToolRelease.ts';
import { warnOutsideSearchPath } from './warnOutsideSearchPath.ts';

/** What the steps of the tool's set-up do. They tell its texts, and which step comes next, through values of the context. */
export class ToolOnboarding {
  /** What the set-up downloads. */
  #release: ToolRelease | undefined;

  constructor(
    private readonly tool: ToolDescription,
    private readonly download: ToolDownload,
    private readonly finder: ToolFinder,
    private readonly systemWide: SystemWideState,
    private readonly managedTool: ManagedTool,
    private readonly telemetry: TelemetryLogger,
  ) {}

  /**
   * With the key `saw`, the download becomes `saw.onboarding.downloadCommand`. Usage is reported
   * under the same names.
   */
  registerCommands(): void {
    const { key } = this.tool;
    commands.registerCommand(`${key}.onboarding.checkDownloadedCommand`, () => this.#check());
    commands.registerCommand(`${key}.onboarding.downloadCommand`, () => this.#download());
    commands.registerCommand(`${key}.onboarding.promptUserForVersion`, () => this.#promptUserForVersion());
    commands.registerCommand(`${key}.onboarding.installSystemWideCommand`, () => this.#installSystemWide());
  }

  async #check(): Promise<void> {
    const downloaded = this.download.getStoragePath() !== undefined;
    this.#note('IsNotDownloaded', !downloaded);
    const isInstalled = (await this.systemWide.refresh()) !== undefined;
    await this.managedTool.refresh();
    // Who has the tool needs no network for the rest of the set-up.
    if (!downloaded && !isInstalled) await this.#findLatest();
    // The version is missing when the tool was already there and no release has been chosen,
    // because nothing was looked up.
    this.#report('checkDownloadedCommand', { downloaded, version: this.#release?.tag });
  }

  /**
   * Never rejects for a failed lookup, so the check still gets to its report. An empty list isn't
   * a failure: no release is chosen, and the flag is false.
   */
  async #findLatest(): Promise<void> {
    try {
      const latest = await this.download.getLatestVersionAsset();
      if (latest) this.#choose(latest);
      this.#note('VersionCheckFailed', false);
    } catch (error: unknown) {
      console.error(`Failed to retrieve latest ${this.tool.displayName} version:`, messageOf(error));
      this.#note('VersionCheckFailed', true);
    }
  }

  /** The step that follows says that it failed; the reason is told here. */
  async #download(): Promise<void> {
    let successful = false;
    try {
      // Keeps a release that is already chosen, also one from an earlier download. The network is
      // asked only when there is none, for instance after a failed check.
      this.#release ??= await this.download.getLatestVersionAsset();
      if (!this.#release) throw new Error('No release found');
      await this.download.download(this.#release);
      this.#note('IsNotDownloaded', false);
      // Terminals may find another copy.
      await this.managedTool.refresh();
      successful = true;
    } catch (error: unknown) {
      // The error ends here and the command succeeds all the same; `successful` stays false for
      // the report, which waits until the message is dealt with.
      await window.showErrorMessage(
        `Unable to download ${this.tool.name} binary: ${escapeMarkdown(messageOf(error))}`,
      );
    } finally {
      this.#report('downloadCommand', { successful, version: this.#release?.tag });
    }
  }

  async #promptUserForVersion(): Promise<void> {
    const release = await this.download.promptUserForVersion();
    // Closing the list leaves the earlier choice in place.
    if (!release) return;
    this.#choose(release);
    this.#report('promptUserForVersion', { version: release.tag });
    // The line with the version is shown only while this is false: it is written anew.
    this.#note('ShowCustomDownloadDialog', true);
    this.#note('ShowCustomDownloadDialog', false);
  }

  async #installSystemWide(): Promise<void> {
    let successful = false;
    try {
      // An error has been shown by then and passes on to whoever ran the command, after the
      // report.
      successful = await this.installDownloaded();
    } finally {
      this.#report('installSystemWideCommand', { successful });
    }
  }

  /** Answers false when nothing has been downloaded. */
  async installDownloaded(): Promise<boolean> {
    // Has three outcomes: true when the tool is in the system, false without a download, and an
    // error when installing fails. A caller has to handle the last two separately.
    const { name, key } = this.tool;
    const path = this.download.getStoragePath();
    if (!path) {
      const folder = this.download.getExtensionStorageBin();
      const where = `${env.appName} was unable to locate the ${name} binary in the ${folder} folder.`;
      await window.showErrorMessage(
        escapeMarkdown(`${where} Please reinstall ${name} to ${folder} and try again.`),
      );
      return false;
    }
    try {
      // Brings `isInSystem` up to date first, as the user may have installed the tool by other
      // means since the last look.
      await this.managedTool.refresh();
      if (this.managedTool.isInSystem) return true;
      const installed = await installBinaryToSystem(path, name);
      // Asks the new copy by its full path, since terminals may not find it; the warning that
      // follows is about that case.
      this.managedTool.setInstalled(await this.finder.read(installed));
      await warnOutsideSearchPath(installed, key);
    } catch (error: unknown) {
      await window.showErrorMessage(`Unable to install ${name} binary: ${escapeMarkdown(messageOf(error))}`);
      throw error;
    } finally {
      // Runs after success, failure and the early return above. If terminals don't find the tool,
      // this switches the setting back off.
      await this.systemWide.refresh();
    }
    return true;
  }

  /**
   * Sets the field and the context value together, so that the version shown is the one that will
   * be downloaded.
   */
  #choose(release: ToolRelease): void {
    this.#release = release;
    this.#note('DownloadVersion', release.tag);
  }

  #note(name: string, value: unknown): void {
    // Key and name are joined without a dot: `saw` and `DownloadVersion` give
    // `sawDownloadVersion`.
    context.setValue(this.tool.key + name, value, 'onboarding');
  }

  #report(command: string, data: Record<string, unknown>): void {
    this.telemetry.logUsage(`${this.tool.key}.onboarding.${command}`, data);
  }
}
