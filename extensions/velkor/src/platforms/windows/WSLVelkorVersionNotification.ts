/*
 * Shows a warning card when the installed WSL doesn't suit the engine, and takes it back whenever
 * a new check begins. A refresh asks for the engine's version, has it compared with WSL and shows
 * a card if that fails. Refreshes can overlap, so each marks itself as the latest and looks at the
 * mark again before showing anything.
 */
import { type Disposable, type DisposableLike, type Provider, window } from '@velkor-desktop/api';
import type { WSLVelkorVersionCheck } from '../../checks/windows/WSLVelkorVersionCheck.ts';
import type { VelkorBinary } from '../../engine/VelkorBinary.ts';

/** Tells the user when the installed engine needs a newer WSL. */
export class WSLVelkorVersionNotification {
  readonly #subscriptions: Disposable[] = [];
  #notification: DisposableLike | undefined;
  /** Only the refresh that began last may show something. */
  #latestRefresh: symbol | undefined;

  constructor(
    private readonly provider: Pick<Provider, 'onDidUpdateVersion'>,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly wslVelkorVersionCheck: Pick<WSLVelkorVersionCheck, 'executeFor'>,
  ) {}

  async init(): Promise<void> {
    const refresh = (): void => {
      this.refresh().catch((error: unknown) => console.error('Unable to check the version of WSL', error));
    };
    this.provider.onDidUpdateVersion(refresh, undefined, this.#subscriptions);
    await this.refresh();
  }

  dispose(): void {
    for (const subscription of this.#subscriptions.splice(0)) subscription.dispose();
    // A refresh that is still waiting then fails its comparison, so no card appears after the end.
    this.#latestRefresh = undefined;
    this.#withdraw();
  }

  async refresh(): Promise<void> {
    const refresh = Symbol();
    this.#latestRefresh = refresh;
    this.#withdraw();
    const version = (await this.velkorBinary.getBinaryInfo())?.version;
    if (!version) return;
    const { successful, description, docLinksDescription } =
      await this.wslVelkorVersionCheck.executeFor(version);
    // During the awaits another refresh or dispose may have run. Without the comparison, two
    // refreshes could each show a card, and the handle of the first would be overwritten and never
    // disposed.
    if (successful || this.#latestRefresh !== refresh) return;
    this.#notification = window.showNotification({
      title: `WSL update required for Velkor ${version}`,
      body: `${description} ${docLinksDescription}`,
      type: 'warn',
      highlight: true,
      silent: true,
    });
  }

  #withdraw(): void {
    this.#notification?.dispose();
    this.#notification = undefined;
  }
}
