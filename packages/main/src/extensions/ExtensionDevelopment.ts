import { inject, injectable } from 'inversify';
import { NotificationRegistry } from '../notifications/NotificationRegistry.ts';
import type { AnalyzedExtension } from './AnalyzedExtension.ts';
import { ExtensionDevelopmentFolders } from './discovery/ExtensionDevelopmentFolders.ts';
import { ExtensionWatcher } from './discovery/ExtensionWatcher.ts';
import { ExtensionLoader } from './ExtensionLoader.ts';

const NOTIFICATION_TIME = 2000;

/** Loads an extension that the user is developing again after each build. */
@injectable()
export class ExtensionDevelopment {
  constructor(
    @inject(ExtensionLoader) private readonly extensionLoader: ExtensionLoader,
    @inject(ExtensionWatcher) private readonly extensionWatcher: ExtensionWatcher,
    @inject(ExtensionDevelopmentFolders) private readonly developmentFolders: ExtensionDevelopmentFolders,
    @inject(NotificationRegistry) private readonly notificationRegistry: NotificationRegistry,
  ) {}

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
    try {
      await this.extensionLoader.reloadExtension(extension);
    } catch (error: unknown) {
      console.error('error while reloading extension', error);
    }
    const notification = this.notificationRegistry.addNotification({
      extensionId: id,
      type: 'info',
      title: `Extension ${manifest.displayName} has been updated`,
    });
    setTimeout(() => notification.dispose(), NOTIFICATION_TIME);
  }

  dispose(): void {
    this.extensionWatcher.dispose();
  }
}
