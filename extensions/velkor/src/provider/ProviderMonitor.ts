/*
 * Asks which engine binary is there and carries the answer to the provider, the onboarding
 * context, the notifications on Linux and, as the last step, the engine's update. No state is kept
 * here: a pass compares the detection checks and warnings with those the provider holds, and hands
 * over only what differs. When a pass runs is up to the caller.
 */
import { isDeepStrictEqual } from 'node:util';
import { context, env, type Provider } from '@velkor-desktop/api';
import {
  getDetectionChecks,
  getMultipleVelkorInstallationsWarnings,
} from '../engine/describeInstallation.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import type { ExtensionNotifications } from '../notifications/ExtensionNotifications.ts';
import { publishEngineFeatures } from '../versions/publishEngineFeatures.ts';

/** Keeps up with whether the engine is installed, and which version. */
export class ProviderMonitor {
  constructor(
    private readonly provider: Provider,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly extensionNotifications: Pick<
      ExtensionNotifications,
      'notifySetupVelkor' | 'disposeNotification'
    >,
    private readonly updateEngine: (isInstalled: boolean) => Promise<void>,
  ) {}

  /** Never fails: the next pass may do better. */
  async updateProvider(): Promise<void> {
    try {
      await this.#update();
    } catch (error: unknown) {
      // The steps after the failed one are left out of this pass, `updateEngine` among them.
      console.debug('Error while updating the velkor provider', error);
    }
  }

  async #update(): Promise<void> {
    const { provider, extensionNotifications } = this;
    const installed = await this.velkorBinary.getBinaryInfo();
    const detectionChecks = getDetectionChecks(installed);
    // The page loads all providers again whenever one of them changes.
    if (!isDeepStrictEqual(detectionChecks, provider.detectionChecks)) {
      provider.updateDetectionChecks(detectionChecks);
    }
    const warnings = await getMultipleVelkorInstallationsWarnings(installed);
    if (!isDeepStrictEqual(warnings, provider.warnings)) provider.updateWarnings(warnings);

    // An engine that is found but tells no version fits neither branch: status, version and
    // context then stay as they were.
    if (!installed) {
      provider.updateStatus('not-installed');
      context.setValue('velkorIsNotInstalled', true, 'onboarding');
      if (env.isLinux) extensionNotifications.notifySetupVelkor();
    } else if (installed.version) {
      provider.updateVersion(installed.version);
      publishEngineFeatures(installed.version);
      // Just these two give way. Any other status that the provider has reached by now isn't set
      // back to `installed`.
      if (['not-installed', 'unknown'].includes(provider.status)) provider.updateStatus('installed');
      context.setValue('velkorIsNotInstalled', false, 'onboarding');
      if (env.isLinux) extensionNotifications.disposeNotification();
    }
    // Here an engine counts as installed even without a version, unlike in the branches above.
    await this.updateEngine(installed !== undefined);
  }
}
