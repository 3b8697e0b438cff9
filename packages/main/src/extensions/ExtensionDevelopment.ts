/*
 * Connects the loader with the watcher: an extension in development is watched once it has loaded,
 * and no longer once it has stopped. When the watcher asks for a reload, the loader loads the
 * extension again and a notification tells the user how that went. Ids of all other loaded
 * extensions go to the development folders as external ones until they are removed.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { quoteAsCode } from '@velkor-desktop/core-api/quoteAsCode';
import { inject, injectable } from 'inversify';
import { NotificationRegistry } from '../notifications/NotificationRegistry.ts';
import type { AnalyzedExtension } from './AnalyzedExtension.ts';
import { ExtensionDevelopmentFolders } from './discovery/ExtensionDevelopmentFolders.ts';
import { ExtensionWatcher } from './discovery/ExtensionWatcher.ts';
import { ExtensionLoader } from './ExtensionLoader.ts';

const NOTIFICATION_TIME = 2000;
/** There is more to read. */
const FAILURE_TIME = 15_000;

/** Loads an extension that the user is developing again after each build. */
@injectable()
export class ExtensionDevelopment {
  constructor(
    @inject(ExtensionLoader) private readonly extensionLoader: ExtensionLoader,
    @inject(ExtensionWatcher) private readonly extensionWatcher: ExtensionWatcher,
    @inject(ExtensionDevelopmentFolders) private readonly developmentFolders: ExtensionDevelopmentFolders,
    @inject(NotificationRegistry) private readonly notificationRegistry: NotificationRegistry,
  ) {}

  /**
   * Has to run before the first extension loads, as these listeners don't hear of earlier loads.
   */
  init(): void {
    this.extensionLoader.onDidLoadExtension(extension => {
      if (extension.devMode) this.extensionWatcher.monitor(extension);
      else this.developmentFolders.addExternalExtensionId(extension.id);
    });
    this.extensionLoader.onDidStopExtension(id => this.extensionWatcher.untrack(id));
    this.extensionLoader.onDidRemoveExtension(id => this.developmentFolders.removeExternalExtensionId(id));
    this.extensionWatcher.onNeedToReloadExtension(extension => this.#reload(extension));
  }

  async #reload(extension: AnalyzedExtension): Promise<void> {
    const { id, path, manifest } = extension;
    console.log(`Extension ${path} has been updated, reloading it`);
    // `#load` answers failures instead of throwing them, so the notification is made in either
    // case. Success is `undefined` only: a failure with an empty message still counts as one.
    const failure = await this.#load(extension);
    const { displayName } = manifest;
    const notification = this.notificationRegistry.addNotification({
      extensionId: id,
      ...(failure === undefined
        ? { type: 'info', title: `Extension ${displayName} has been updated` }
        : {
            type: 'error',
            // While the manifest can't be read, the former one still runs.
            title: `The new build of extension ${displayName} does not run`,
            body: quoteAsCode(failure),
          }),
    });
    // A success is shown for 2 seconds, a failure for 15.
    setTimeout(() => notification.dispose(), failure === undefined ? NOTIFICATION_TIME : FAILURE_TIME);
  }

  /** Answers why the extension doesn't run now, if so. */
  async #load(extension: AnalyzedExtension): Promise<string | undefined> {
    try {
      // A reload can go through while the extension itself fails to start. That failure is only
      // found in the list, whereas one that is thrown lands in `catch`.
      await this.extensionLoader.reloadExtension(extension);
      const extensions = await this.extensionLoader.listExtensions();
      // By now its manifest may give it another id.
      return extensions.find(({ path }) => path === extension.path)?.error?.message;
    } catch (error: unknown) {
      console.error('error while reloading extension', error);
      return messageOf(error);
    }
  }

  dispose(): void {
    this.extensionWatcher.dispose();
  }
}
