/*
 * Leads the user through installing the bundled engine or updating to it, with a question before
 * each step that changes something. An update checks the versions, stops running machines, settles
 * whether data is to be deleted, and only after the last consent deletes and installs. Afterwards
 * the engine's program is asked for its version, and the record, the published features and the
 * provider follow from that. The installer and the cleanup are optional: without an installer no
 * update is found, and without a cleanup deletion isn't offered.
 */
import {
  type ExtensionContext,
  env,
  type InstallCheck,
  type Provider,
  type ProviderCleanup,
  Uri,
  window,
} from '@velkor-desktop/api';
import { getDetectionChecks } from '../engine/describeInstallation.ts';
import { execVelkor } from '../engine/execVelkor.ts';
import type { InstalledVelkor, VelkorBinary } from '../engine/VelkorBinary.ts';
import type { MachineJSON } from '../machines/MachineInfo.ts';
import type { VelkorMachines } from '../machines/VelkorMachines.ts';
import { isVersionAtLeast } from '../versions/isVersionAtLeast.ts';
import { parseVersion } from '../versions/parseVersion.ts';
import { publishEngineFeatures } from '../versions/publishEngineFeatures.ts';
import { getBundledReleaseNotesHref, getBundledVelkorVersion } from './bundledVelkor.ts';
import type { Installer } from './Installer.ts';
import { VelkorInfoFile } from './VelkorInfoFile.ts';

const WINDOWS_INSTALLATION_GUIDE = 'https://engine.velkor.example/docs/installation#windows';

/**
 * Both versions are missing when no engine is installed. They are present beside a false hasUpdate
 * when the engine is recent enough or the update is ignored.
 */
export interface UpdateCheck {
  hasUpdate: boolean;
  installedVersion?: string;
  bundledVersion?: string;
}

/** Installs the engine that comes with the application, and updates to it, where there is an installer for the system. */
export class VelkorInstall {
  readonly #info: VelkorInfoFile;

  constructor(
    { storagePath }: Pick<ExtensionContext, 'storagePath'>,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo' | 'invalidate'>,
    private readonly velkorMachines: Pick<VelkorMachines, 'getJSONMachineList' | 'calcVelkorMachineSetting'>,
    private readonly installer?: Installer,
    private readonly providerCleanup?: ProviderCleanup,
  ) {
    this.#info = new VelkorInfoFile(storagePath);
  }

  isAbleToInstall(): boolean {
    return this.installer !== undefined;
  }

  getInstallChecks(): InstallCheck[] {
    // No checks is also the answer where there is no installer, so ask isAbleToInstall to tell the
    // two apart.
    return this.installer?.getPreflightChecks() ?? [];
  }

  getUpdatePreflightChecks(): InstallCheck[] {
    return this.installer?.getUpdatePreflightChecks() ?? [];
  }

  async checkForUpdate(installed: InstalledVelkor | undefined): Promise<UpdateCheck> {
    if (!installed) return { hasUpdate: false };
    const installedVersion = installed.version;
    const bundledVersion = getBundledVelkorVersion();
    // An empty version can't be compared and counts as not older, as does any version when there
    // is no installer.
    const isOlder = installedVersion !== '' && (this.installer?.requireUpdate(installedVersion) ?? false);
    // The record is read only for an older engine. Ignoring holds for one bundled version: with
    // 6.2.0 ignored, a later application that brings 6.3.0 offers its update again.
    const hasUpdate = isOlder && (await this.#info.getLastRunInfo()).ignoreVersionUpdate !== bundledVersion;
    return { hasUpdate, installedVersion, bundledVersion };
  }

  /** Asks the user first. */
  async doInstallVelkor(provider: Provider): Promise<void> {
    const question = `Velkor is not installed on this system, would you like to install Velkor ${getBundledVelkorVersion()}?`;
    if ((await window.showInformationMessage(question, 'Yes', 'No')) !== 'Yes') return;
    // The installer's result isn't looked at. Whether an engine can be found afterwards decides if
    // anything is noted and published.
    await this.installer?.install();
    const installed = await this.#findInstalled(provider);
    if (!installed) return;
    await this.#info.writeInfo({ velkorVersion: installed.version });
    publishEngineFeatures(installed.version);
    await this.velkorMachines.calcVelkorMachineSetting();
  }

  /** Asks the user first. Machines are stopped, and on a great step the user may have all data removed. */
  async performUpdate(provider: Provider, installed: InstalledVelkor | undefined): Promise<void> {
    // Checked again here, because the engine may have changed or the update been ignored since the
    // offer was made.
    const { hasUpdate, installedVersion, bundledVersion } = await this.checkForUpdate(installed);
    if (!hasUpdate || !installedVersion || !bundledVersion) return;
    // This comes before the other questions, so machines that were stopped stay stopped if the
    // user backs out later.
    if (!(await this.#stopVelkorMachinesIfAnyBeforeUpdating())) {
      await window.showWarningMessage('Velkor update has been canceled.', 'OK');
      return;
    }
    const isWipeWanted = await this.#askForWipe(installedVersion, bundledVersion);
    // Undefined means that the user backed out, while false means to go on and keep the data. A
    // plain test for falsehood would mix up the two.
    if (isWipeWanted === undefined) {
      await window.showWarningMessage(
        'Velkor update has been canceled. It is recommended to backup OCI images or containers before resuming the update procedure',
        'OK',
      );
      return;
    }
    // That version's installer can't be replaced by a later one.
    if (env.isWindows && installedVersion === '5.3.1' && isVersionAtLeast(bundledVersion, '5.4.0')) {
      const question = `Updating the velkor from ${installedVersion} to ${bundledVersion} requires manual installation.\nDo you want to show instructions for this?`;
      const answer = await window.showInformationMessage(question, 'Yes', 'No');
      if (answer !== 'Yes') return;
      // Deletion waits until the user has agreed to this last question too. Declining above leaves
      // the data as it is.
      if (isWipeWanted) await this.#wipeAllData();
      await env.openExternal(Uri.parse(WINDOWS_INSTALLATION_GUIDE));
      return;
    }
    const answer = await window.showInformationMessage(
      `You have Velkor ${installedVersion}.\nDo you want to update to ${bundledVersion}?`,
      'Yes',
      'No',
      'Ignore',
      'Open release notes',
    );
    if (answer === 'Yes') {
      // The answer about the data is only carried out here, so 'No', 'Ignore' and the release
      // notes delete nothing. It precedes the installer, so a failed installation doesn't bring
      // the data back.
      if (isWipeWanted) await this.#wipeAllData();
      await this.#update(provider, bundledVersion);
    } else if (answer === 'Ignore') await this.#info.writeInfo({ ignoreVersionUpdate: bundledVersion });
    else if (answer === 'Open release notes') {
      await env.openExternal(Uri.parse(getBundledReleaseNotesHref()));
    }
  }

  /** What the installer says isn't enough: only the engine's own program knows its version. */
  async #update(provider: Provider, bundledVersion: string): Promise<void> {
    const hasEnded = await this.installer?.update();
    // When the installer reports failure the version stays undefined, which fails the comparison
    // below just as an old version does.
    const version = hasEnded ? (await this.#findInstalled(provider))?.version : undefined;
    // A later version than the bundled one passes as well. Throwing here leaves the record, the
    // published features and the provider's version untouched.
    if (!isVersionAtLeast(version, bundledVersion)) {
      throw new Error(
        `Velkor ${bundledVersion} was not installed. Restart the computer if its installer has asked for that. Otherwise try again and let it finish`,
      );
    }
    // The undefined value overwrites an earlier ignored version, and JSON then drops the key.
    await this.#info.writeInfo({ velkorVersion: bundledVersion, ignoreVersionUpdate: undefined });
    publishEngineFeatures(bundledVersion);
    provider.updateVersion(bundledVersion);
  }

  /** After the installer: what was known before counts no more. */
  async #findInstalled(provider: Provider): Promise<InstalledVelkor | undefined> {
    // Must come before the query, which could otherwise answer with the engine known from before
    // the installation.
    this.velkorBinary.invalidate();
    const installed = await this.velkorBinary.getBinaryInfo();
    provider.updateDetectionChecks(getDetectionChecks(installed));
    return installed;
  }

  /** Resolves with whether the update can go on. */
  async #stopVelkorMachinesIfAnyBeforeUpdating(): Promise<boolean> {
    const machines = await this.#listRunningMachines();
    const [first] = machines;
    // No running machine means no question, and the update goes on.
    if (!first) return true;
    // The default machine goes unnamed: "a Velkor machine running". One called "dev" gives "a
    // Velkor machine named "dev" running".
    const name = first.Name === 'velkor-machine-default' ? '' : ` named "${first.Name}"`;
    const question =
      machines.length === 1
        ? `You have a Velkor machine${name} running. This machine needs to be stopped before proceeding with the update. Would you like to stop it now?`
        : `You have ${machines.length} Velkor machines running. These machines need to be stopped before proceeding with the update. Would you like to stop them now?`;
    if ((await window.showInformationMessage(question, 'Yes', 'No')) !== 'Yes') return false;
    // One after the other. A machine that can't be stopped is logged and doesn't hold up the rest
    // or the update.
    for (const { Name, VMType } of machines) {
      await execVelkor(['machine', 'stop', Name], VMType).catch((error: unknown) => {
        console.error('Error while stopping machine', error);
      });
    }
    return true;
  }

  async #listRunningMachines(): Promise<MachineJSON[]> {
    try {
      const { list } = await this.velkorMachines.getJSONMachineList();
      // A machine that is still starting would be running by the time of the update, so it counts
      // too.
      return list.filter(({ Running, Starting }) => Running || Starting);
    } catch (error: unknown) {
      console.debug('Unable to query machines before updating', error);
      // A failed query counts as no running machines: an engine that can't list its machines can
      // still be updated.
      return [];
    }
  }

  /** Resolves with whether all data is to go before a great step, or with nothing when the update is not to go on. */
  async #askForWipe(installedVersion: string, bundledVersion: string): Promise<boolean | undefined> {
    // Only the major version counts: 5.8.5 to 6.2.0 is a great step, 6.1.0 to 6.2.0 isn't. A
    // version that can't be parsed counts as 0.
    const isGreatStep =
      (parseVersion(bundledVersion)?.major ?? 0) > (parseVersion(installedVersion)?.major ?? 0);
    if (!this.providerCleanup || !isGreatStep) return false;

    const answer = await window.showInformationMessage(
      `You are updating from Velkor ${installedVersion} to ${bundledVersion}. It is recommended to delete all data (including containers, volumes, networks, velkor machines, etc) for this update. DATA WILL BE DELETED PERMANENTLY. Do you want to proceed ?`,
      'Cancel',
      'Yes',
      'Skip',
    );
    // Closing the question without a choice has the same effect as 'Cancel'. Only 'Skip' continues
    // without deleting.
    if (answer !== 'Yes') return answer === 'Skip' ? false : undefined;
    const question = 'Are you sure you want to delete all data? This operation is irreversible.';
    // A 'No' here ends the whole update and doesn't fall back to keeping the data.
    return (await window.showInformationMessage(question, 'Yes', 'No')) === 'Yes' ? true : undefined;
  }

  async #wipeAllData(): Promise<void> {
    const actions = (await this.providerCleanup?.getActions()) ?? [];
    // The actions run in their given order, each awaited. The first that fails rejects the whole,
    // and the update doesn't start.
    for (const action of actions) await action.execute({ logger: console });
  }
}
