/*
 * Keeps at most one update registered with the provider and looks again whenever the provider's
 * version or one of its container connections changes. Each check asks for the installed engine,
 * compares it with the bundled one and replaces the former offer. Accepting the offer reads the
 * engine anew and leaves the questions and the installation to VelkorInstall.
 */
import {
  type Disposable,
  ProgressLocation,
  type Provider,
  type ProviderUpdate,
  provider as providers,
  window,
} from '@velkor-desktop/api';
import { Mutex } from 'async-mutex';
import { getMultipleVelkorInstallationsWarnings } from '../engine/describeInstallation.ts';
import type { InstalledVelkor, VelkorBinary } from '../engine/VelkorBinary.ts';
import type { ExtensionNotifications } from '../notifications/ExtensionNotifications.ts';
import type { VelkorInstall } from './VelkorInstall.ts';

/** Offers the engine that comes with the application as an update for as long as the installed one is older. */
export class UpdateOffer {
  /**
   * Events can arrive while a check is still waiting. One check at a time keeps two from each
   * registering an offer, of which only the later could be disposed.
   */
  readonly #mutex = new Mutex();
  readonly #subscriptions: Disposable[] = [];
  #offer: Disposable | undefined;

  constructor(
    private readonly provider: Provider,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo' | 'invalidate'>,
    private readonly velkorInstall: VelkorInstall,
    private readonly extensionNotifications: Pick<ExtensionNotifications, 'shouldNotifySetup'>,
  ) {}

  async initCheckAndRegisterUpdate(): Promise<void> {
    const checkAgain = (): void => {
      this.#registerUpdatesIfAny().catch((error: unknown) =>
        console.error('Error checking for update', error),
      );
    };
    // These events come for the connections of other providers too, hence the comparison of ids.
    const checkOwn = ({ providerId }: { providerId: string }): void => {
      if (providerId === this.provider.id) checkAgain();
    };
    this.provider.onDidUpdateVersion(checkAgain, undefined, this.#subscriptions);
    providers.onDidRegisterContainerConnection(checkOwn, undefined, this.#subscriptions);
    providers.onDidUnregisterContainerConnection(checkOwn, undefined, this.#subscriptions);
    await this.#registerUpdatesIfAny();
  }

  dispose(): void {
    // splice(0) empties the list as it hands it over, so a second call disposes no subscription
    // twice.
    for (const subscription of this.#subscriptions.splice(0)) subscription.dispose();
    this.#offer?.dispose();
  }

  #registerUpdatesIfAny(): Promise<void> {
    return this.#mutex.runExclusive(async () => {
      // The new update is found before the old offer goes: when the search fails, the old offer
      // stays.
      const update = await this.#findUpdate(await this.velkorBinary.getBinaryInfo());
      this.#offer?.dispose();
      this.#offer = update && this.provider.registerUpdate(update);
    });
  }

  async #findUpdate(installed: InstalledVelkor | undefined): Promise<ProviderUpdate | undefined> {
    const { hasUpdate, bundledVersion } = await this.velkorInstall.checkForUpdate(installed);
    if (!hasUpdate || !bundledVersion) return undefined;
    // The update could replace another program than the one that runs.
    if ((await getMultipleVelkorInstallationsWarnings(installed)).length > 0) return undefined;
    return {
      version: bundledVersion,
      preflightChecks: () => this.velkorInstall.getUpdatePreflightChecks(),
      update: () => this.#update(),
    };
  }

  async #update(): Promise<void> {
    // The user may have updated it in a terminal.
    this.velkorBinary.invalidate();
    const installed = await this.velkorBinary.getBinaryInfo();
    this.provider.updateVersion(installed?.version);
    // Machines come and go meanwhile.
    this.extensionNotifications.shouldNotifySetup = false;
    // The flag must return to true also when the update fails or is cancelled, or setup
    // notifications would stay off.
    try {
      const options = { location: ProgressLocation.TASK_WIDGET, title: 'Updating Velkor' };
      await window.withProgress(options, () => this.velkorInstall.performUpdate(this.provider, installed));
    } finally {
      this.extensionNotifications.shouldNotifySetup = true;
    }
  }
}
