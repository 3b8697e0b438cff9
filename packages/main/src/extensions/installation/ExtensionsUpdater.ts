/*
 * Finds newer catalog versions of the installed extensions and, depending on two settings, only
 * reports them or installs them too. `init` registers those settings and listens for them being
 * switched on; `start` checks at once and sets the timer. A check goes from the catalog through
 * `findUpdate`, hands the result to the loader and, with automatic updating on, installs the
 * updates one after another. Automatic and requested updates meet in `updateExtension`, where
 * `#running` keeps the same extension from being updated twice at a time.
 */
import { isAutoUpdatable } from '@velkor-desktop/core-api';
import type { CatalogExtensionVersion } from '@velkor-desktop/core-api/catalog-extension';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';
import { isPlaceholder } from '@velkor-desktop/core-api/isPlaceholder';
import { inject, injectable } from 'inversify';
import { coerce, gte, parse } from 'semver';
import { UsageTracker } from '../../host/UsageTracker.ts';
import { ProductConfiguration } from '../../product/ProductConfiguration.ts';
import { ExtensionsCatalog } from '../catalog/ExtensionsCatalog.ts';
import { ExtensionLoader } from '../ExtensionLoader.ts';
import { extensionsNode } from '../extensionsNode.ts';
import { DownloadTasks } from './DownloadTasks.ts';
import { ExtensionInstaller } from './ExtensionInstaller.ts';
import { hasOrigin } from './extensionOrigin.ts';

/**
 * In milliseconds: 12 × 60 × 60 × 1000, so twelve hours.
 */
const CHECK_FOR_UPDATES_INTERVAL = 43_200_000;

interface ExtensionUpdate {
  id: string;
  version: string;
  /** The image that holds the version. */
  ociUri: string;
}

/** Looks for newer versions of the installed extensions, and installs them. */
@injectable()
export class ExtensionsUpdater {
  #interval: NodeJS.Timeout | undefined;
  #settingsListener: Disposable | undefined;
  /** By extension. */
  readonly #running = new Map<string, Promise<void>>();

  constructor(
    @inject(ExtensionsCatalog) private readonly catalog: Pick<ExtensionsCatalog, 'getExtensions'>,
    @inject(ExtensionLoader)
    private readonly extensionLoader: Pick<ExtensionLoader, 'listExtensions' | 'setExtensionsUpdates'>,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(ExtensionInstaller) private readonly installer: Pick<ExtensionInstaller, 'updateFromImage'>,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
    @inject(DownloadTasks) private readonly tasks: DownloadTasks,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'catalog'>,
  ) {}

  init(): void {
    const address = this.product.catalog.default;
    // `URL.parse` gives null for an address that it can't read, where `new URL` would throw. The
    // description then names no host.
    const host = URL.parse(address)?.hostname;
    const source = host && !isPlaceholder(address) ? ` The updates are fetched from ${host}` : '';
    this.configurationRegistry.registerConfigurations([
      extensionsNode({
        'extensions.autoCheckUpdates': {
          description: `When enabled, automatically checks extensions for updates.${source}`,
          type: 'boolean',
          default: true,
        },
        'extensions.autoUpdate': {
          description: 'Download and install updates automatically for all extensions.',
          type: 'boolean',
          default: true,
        },
      }),
    ]);
    // Switching either setting on starts a check right away instead of at the next tick of the
    // timer. Switching one off needs nothing here, as each check reads the settings anew.
    this.#settingsListener = this.configurationRegistry.onDidChangeConfiguration(({ key, value }) => {
      const isOwn = key === 'extensions.autoCheckUpdates' || key === 'extensions.autoUpdate';
      if (isOwn && value === true) void this.checkForUpdates();
    });
  }

  /** Checks at once, and then twice a day. */
  async start(): Promise<void> {
    // Set before the first check is awaited, so the rhythm doesn't depend on how long that takes.
    // Call `start` once: a second call would overwrite the handle that `stop` clears.
    this.#interval = setInterval(() => void this.checkForUpdates(), CHECK_FOR_UPDATES_INTERVAL);
    await this.checkForUpdates();
  }

  stop(): void {
    clearInterval(this.#interval);
    this.#settingsListener?.dispose();
  }

  isAutoCheckUpdatesEnabled(): boolean {
    return this.configurationRegistry.getConfiguration('extensions').get('autoCheckUpdates') === true;
  }

  isAutoUpdateEnabled(): boolean {
    return this.configurationRegistry.getConfiguration('extensions').get('autoUpdate') === true;
  }

  /** Never fails. */
  async checkForUpdates(): Promise<void> {
    // Either setting is enough. With only `autoUpdate` on, updates are still looked for and
    // installed; with only `autoCheckUpdates` on, they are found and reported.
    if (!this.isAutoCheckUpdatesEnabled() && !this.isAutoUpdateEnabled()) return;
    try {
      const installed = await this.extensionLoader.listExtensions();
      const updates = await this.#findUpdates(installed);
      if (updates.length === 0) return;
      this.extensionLoader.setExtensionsUpdates(updates);
      if (!this.isAutoUpdateEnabled()) {
        this.telemetry.track('extensions-updates-available', { extensionsToUpdate: updates });
        return;
      }
      // The loader has been given the updates of these extensions too. Only the automatic
      // installation leaves them out, so one can still be asked for through `updateExtension`.
      const excluded = new Set(
        installed.filter(({ autoUpdateDisabled }) => autoUpdateDisabled).map(({ id }) => id),
      );
      // One at a time. `#update` catches a failed installation, so the next extension still gets
      // its turn.
      for (const { id, ociUri } of updates) {
        if (!excluded.has(id)) await this.updateExtension(id, ociUri, true);
      }
    } catch (error: unknown) {
      console.error('Error while checking for updates', error);
    }
  }

  async #findUpdates(installed: ExtensionInfo[]): Promise<ExtensionUpdate[]> {
    const offered = new Map((await this.catalog.getExtensions()).map(({ id, versions }) => [id, versions]));
    // The catalog can't be had, and has said so.
    if (offered.size === 0) return [];
    const updates = installed.filter(isAutoUpdatable).map(info => findUpdate(info, offered.get(info.id)));
    return (await Promise.all(updates)).filter(update => update !== undefined);
  }

  /** Never fails: how it went is told by a task. */
  updateExtension(id: string, ociUri: string, isAutomatic = false): Promise<void> {
    // A second call for an extension that is still being updated gets the same promise; its own
    // `ociUri` and `isAutomatic` are not used.
    const running =
      this.#running.get(id) ??
      this.#update(id, ociUri, isAutomatic).finally(() => {
        // Runs only once the promise has settled, thus after the `set` below, so no finished entry
        // stays behind.
        this.#running.delete(id);
      });
    this.#running.set(id, running);
    return running;
  }

  async #update(id: string, ociUri: string, isAutomatic: boolean): Promise<void> {
    const usage: Record<string, unknown> = { extensionId: id, ociUri };
    const info = (await this.extensionLoader.listExtensions()).find(info => info.id === id);
    const name = info?.displayName || id;
    try {
      const title = info?.update ? `Updating ${name} to v${info.update.version}` : `Updating ${name}`;
      await this.tasks.run(
        title,
        line => console.log(line),
        reporter => this.installer.updateFromImage(id, ociUri, reporter),
      );
    } catch (error: unknown) {
      console.error(`Error while updating extension ${id}:`, error);
      // Not thrown again: the failure goes into the usage event, which is sent either way.
      usage.error = error;
    } finally {
      this.telemetry.track(isAutomatic ? 'extension-update-auto' : 'extension-update-manual', usage);
    }
  }
}

async function findUpdate(
  { id, version, path, bundled }: ExtensionInfo,
  offered: CatalogExtensionVersion[] | undefined,
): Promise<ExtensionUpdate | undefined> {
  const skip = (reason: string): void => console.log(`Skipping update for extension ${id} because ${reason}`);
  // The list isn't sorted here: the first entry that is no preview counts as the latest, so the
  // catalog must give the newest first.
  const latest = offered?.find(({ preview }) => !preview);
  if (!offered) {
    skip('it is not available in the registry');
  } else if (latest && !isNewer(latest.version, version)) {
    skip(`installed version ${version} is greater or equal to latest available version ${latest.version}`);
  } else if (latest && !bundled && !(await hasOrigin(path, latest.ociUri))) {
    // Anybody can publish an extension under the name that a company gave its own.
    skip(`it was not installed from where ${latest.ociUri} is`);
  } else if (latest) {
    return { id, version: latest.version, ociUri: latest.ociUri };
  }
  return undefined;
}

/** Versions that can't be compared count as equal. */
function isNewer(version: string, installed: string): boolean {
  // `coerce` helps where strict parsing fails: "1.2" becomes 1.2.0, so an offered 1.2.0 isn't
  // newer. Numbers are compared, not text: 1.10.0 is newer than 1.9.0. If either text holds no
  // version, the result is false.
  const [next, current] = [version, installed].map(text => parse(text) ?? coerce(text));
  return Boolean(next && current && !gte(current, next));
}
