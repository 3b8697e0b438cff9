import { isDeepStrictEqual } from 'node:util';
import { type CliTool, cli, type Disposable, env, type Provider, window } from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { deleteExecutableAsAdmin, deleteFile } from './deleteProgram.ts';
import { getSystemBinaryPath } from './getSystemBinaryPath.ts';
import { installBinaryToSystem } from './installBinaryToSystem.ts';
import type { ToolDescription } from './ToolDescription.ts';
import type { ToolDownload } from './ToolDownload.ts';
import type { FoundTool, InstalledTool, ToolFinder } from './ToolFinder.ts';
import { isNewer, removeVersionPrefix, type ToolRelease } from './ToolRelease.ts';
import { warnOutsideSearchPath } from './warnOutsideSearchPath.ts';

/** A tool that the user installs, updates and removes on the page of command-line tools. */
export class ManagedTool {
  #installed: FoundTool | undefined;
  #latest: ToolRelease | undefined;
  /** What the user has chosen for the installation or update that follows. */
  #selected: ToolRelease | undefined;
  #cliTool: CliTool | undefined;
  #updates: Disposable[] = [];

  constructor(
    private readonly tool: ToolDescription,
    private readonly download: ToolDownload,
    private readonly finder: ToolFinder,
    private readonly provider: Provider,
    /** Called after each installation, update and removal. */
    private readonly onDidChange: () => Promise<unknown>,
  ) {}

  /** The program in use; nothing when there is none. */
  get path(): string | undefined {
    return this.#installed?.path;
  }

  /** Whether terminals find the tool. */
  get isInSystem(): boolean {
    return this.#installed !== undefined && this.#installed.path !== this.download.path;
  }

  /**
   * Shows what is there. Which newer release there is shows later: nobody waits for the network.
   *
   * @param answer is what the installed program says of itself, if there is one
   */
  async registerCLITool(answer: string | undefined): Promise<void> {
    const found = await this.finder.find(answer);
    // The set-up may have been quicker.
    this.#installed ??= found;
    this.#show();
    if (this.#installed?.isOurs ?? true) void this.#findLatest();
  }

  /** Looks again: programs are installed and removed in terminals, too. */
  async refresh(): Promise<void> {
    const found = await this.finder.find(await this.finder.askSystem());
    if (isDeepStrictEqual(found, this.#installed)) return;
    this.#installed = found;
    this.#show();
    this.#offerUpdates();
  }

  #show(): void {
    const { version, path, isOurs } = this.#installed ?? {};
    const installationSource = this.#installed && (isOurs ? 'extension' : 'external');
    this.provider.updateVersion(version);
    if (this.#cliTool && version !== undefined) {
      this.#cliTool.updateVersion({ version, path, installationSource });
      return;
    }
    // Only a new one can be without a version.
    this.#cliTool?.dispose();
    const { name, displayName, description: markdownDescription } = this.tool;
    const images = { icon: './icon.png' };
    const description = { name, displayName, markdownDescription, images };
    this.#cliTool = cli.createCliTool({ ...description, version, path, installationSource });
    this.#cliTool.registerInstaller({
      selectVersion: latest =>
        this.#select(latest ? this.#getLatest() : this.download.promptUserForVersion()),
      doInstall: () => this.#install(),
      doUninstall: () => this.#uninstall(),
    });
  }

  async #findLatest(): Promise<void> {
    const ask = (): Promise<ToolRelease | undefined> => this.download.getLatestVersionAsset();
    try {
      // After a start, the system's certificates may come only when the time for the first answer is over.
      this.#latest = await ask().catch(ask);
    } catch (error: unknown) {
      console.error(
        `Error when downloading ${this.tool.name} CLI latest release information.`,
        messageOf(error),
      );
    }
    this.#offerUpdates();
  }

  /** Notes which copy is in use now, which is one of ours. */
  setInstalled(installed: InstalledTool): void {
    this.#installed = { ...installed, isOurs: true };
    if (this.#cliTool) this.#show();
    this.#offerUpdates();
  }

  /** Answers where the program is then. */
  async installLatest(): Promise<string> {
    return this.#replaceWith(await this.#getLatest());
  }

  async #getLatest(): Promise<ToolRelease> {
    const latest = this.#latest ?? (await this.download.getLatestVersionAsset());
    if (!latest) throw new Error(`No release of ${this.tool.name} found`);
    return latest;
  }

  async #select(choice: Promise<ToolRelease | undefined>): Promise<string> {
    this.#selected = undefined;
    const release = await choice;
    if (!release) throw new Error('No version selected');
    this.#selected = release;
    return removeVersionPrefix(release.tag);
  }

  async #install(): Promise<void> {
    const { name } = this.tool;
    await this.refresh();
    if (this.#installed) {
      const { version, path } = this.#installed;
      throw new Error(`Cannot install ${name}. Version ${version} in ${path} is already installed.`);
    }
    if (!this.#selected) throw new Error(`Cannot install ${name}. No release selected.`);
    await this.#replaceWith(this.#selected);
  }

  /** Installs the release that was offered, or else the one that the user has chosen. */
  async #update(offered?: ToolRelease): Promise<void> {
    const { name } = this.tool;
    await this.refresh();
    if (!this.#installed) throw new Error(`Cannot update ${name}. No cli tool installed.`);
    const { version, path, isOurs } = this.#installed;
    const release = offered ?? this.#selected;
    if (!release) throw new Error(`Cannot update ${path} version ${version}. No release selected.`);
    const newVersion = removeVersionPrefix(release.tag);
    if (!isOurs) {
      throw new Error(
        `Cannot update ${path} version ${version} to ${newVersion} as it was not installed by velkor-desktop`,
      );
    }
    // The user may have installed a newer one in a terminal since it was offered.
    if (offered && !isNewer(newVersion, version)) return;
    await this.#replaceWith(release);
  }

  async #replaceWith(release: ToolRelease): Promise<string> {
    let path = this.download.path;
    // Only what the user lets into the system replaces the former download.
    await this.download.download(release, async program => {
      path = (await this.#installToSystem(program)) ?? path;
    });
    this.#selected = undefined;
    this.setInstalled({ version: removeVersionPrefix(release.tag), path });
    await this.onDidChange();
    if (path !== this.download.path) await warnOutsideSearchPath(path, this.tool.key);
    return path;
  }

  async #installToSystem(program: string): Promise<string | undefined> {
    const { name, isSystemCopyOptional } = this.tool;
    try {
      return await installBinaryToSystem(program, name);
    } catch (error: unknown) {
      // An older program that terminals find would be the one in use again after the next start.
      if (!isSystemCopyOptional || this.isInSystem) throw error;
      const action = this.#installed ? 'updated' : 'installed';
      console.log(`${name} not ${action} system-wide. Error: ${messageOf(error)}`);
      return undefined;
    }
  }

  async #uninstall(): Promise<void> {
    const { name } = this.tool;
    await this.refresh();
    if (!this.#installed) throw new Error(`Cannot uninstall ${name}. No version detected.`);
    const { path, isOurs } = this.#installed;
    if (!isOurs) throw new Error(`Cannot uninstall ${path}. It was installed by other means.`);
    // On Windows, its folder is the user's own.
    const deleteProgram = env.isWindows ? deleteFile : deleteExecutableAsAdmin;
    // First what the user can refuse.
    await deleteProgram(getSystemBinaryPath(name));
    await this.download.delete();
    this.#installed = undefined;
    this.provider.updateVersion(undefined);
    this.#offerUpdates();
    await this.onDidChange();
  }

  /** The newest release is offered by name; when that is installed already, the user chooses another one. */
  #offerUpdates(): void {
    for (const update of this.#updates.splice(0)) update.dispose();
    if (!this.#cliTool || this.#installed?.isOurs === false) return;
    const latest = this.#latest && removeVersionPrefix(this.#latest.tag);
    const isNew = latest !== undefined && isNewer(latest, this.#installed?.version);
    const version = isNew ? latest : undefined;
    const update = (): Promise<void> => this.#update(version === undefined ? undefined : this.#latest);
    const prompt = (): Promise<ToolRelease | undefined> =>
      this.download
        .promptUserForVersion(this.#installed?.version)
        .catch(error => this.#tellOfFailedUpdate(error));
    const selectVersion = (): Promise<string> => this.#select(prompt());
    this.#updates.push(this.#cliTool.registerUpdate({ version, selectVersion, doUpdate: update }));
    if (!version || !this.#installed) return;
    const updateAndTell = (): Promise<void> => update().catch(error => this.#tellOfFailedUpdate(error));
    this.#updates.push(this.provider.registerUpdate({ version, update: updateAndTell }));
  }

  /** Nothing else says it among the resources, nor when the versions to choose from can't be listed. */
  async #tellOfFailedUpdate(error: unknown): Promise<never> {
    await window.showErrorMessage(
      `Unable to update ${this.tool.name} binary: ${escapeMarkdown(messageOf(error))}`,
    );
    throw error;
  }
}
