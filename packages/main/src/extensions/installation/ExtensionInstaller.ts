import { realpath } from 'node:fs/promises';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { inject, injectable } from 'inversify';
import { KeyedQueue } from '../../async/KeyedQueue.ts';
import { MessageBox } from '../../dialogs/MessageBox.ts';
import { UsageTracker } from '../../host/UsageTracker.ts';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { ExtensionsCatalog } from '../catalog/ExtensionsCatalog.ts';
import { ContributionManager } from '../dockerDesktop/ContributionManager.ts';
import { DockerDesktopImages } from '../dockerDesktop/DockerDesktopImages.ts';
import { ExtensionLoader } from '../ExtensionLoader.ts';
import { inDependencyOrder } from '../inDependencyOrder.ts';
import type { DownloadReporter } from './DownloadReporter.ts';
import { DownloadTasks } from './DownloadTasks.ts';
import { type ExtensionImage, ExtensionImages } from './ExtensionImages.ts';
import { noteOrigin } from './extensionOrigin.ts';
import type { InstallationFolder } from './InstallationFolder.ts';

/** An extension that has been unpacked and checked, and waits for being put in place. */
interface PreparedExtension extends Pick<AnalyzedExtension, 'id' | 'manifest' | 'path'> {
  folder: InstallationFolder;
  image: ExtensionImage;
}

/** Installs extensions from images. Nothing changes before all that belongs to one is there and has been checked. */
@injectable()
export class ExtensionInstaller {
  readonly #queue = new KeyedQueue();

  constructor(
    @inject(ExtensionImages) private readonly images: ExtensionImages,
    @inject(ExtensionLoader) private readonly extensionLoader: ExtensionLoader,
    @inject(ExtensionsCatalog) private readonly catalog: Pick<ExtensionsCatalog, 'getFetchableExtensions'>,
    @inject(DownloadTasks) private readonly tasks: DownloadTasks,
    @inject(MessageBox) private readonly messageBox: Pick<MessageBox, 'showMessageBox'>,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
    @inject(DockerDesktopImages) private readonly dockerDesktopImages: DockerDesktopImages,
    @inject(ContributionManager)
    private readonly contributionManager: Pick<ContributionManager, 'refuseDeletionDuring'>,
  ) {}

  /** Resolves with what there is to tell of the success. The id is that of the catalog, if the image comes from there. */
  installFromImage(imageName: string, log: DownloadReporter['log'], catalogId?: string): Promise<string> {
    return this.contributionManager.refuseDeletionDuring(imageName, () =>
      this.#installFromImage(imageName, log, catalogId),
    );
  }

  async #installFromImage(
    imageName: string,
    log: DownloadReporter['log'],
    catalogId?: string,
  ): Promise<string> {
    const reference = imageName.trim();
    const usage: Record<string, unknown> = {};
    try {
      return await this.tasks.run(`Installing extension ${reference}`, log, async reporter => {
        log(`Analyzing image ${reference}...`);
        const image = await this.images.inspect(reference, reporter.signal);
        if (image.isForDockerDesktop) {
          await this.#installForDockerDesktop(image, reporter, catalogId);
          return 'Docker Desktop Extension Successfully installed.';
        }
        const extension = await this.#analyzeFromImage(image, reporter);
        usage.extensionId = extension.id;
        await this.#install(extension, reporter, false);
        return 'Extension Successfully installed.';
      });
    } catch (error: unknown) {
      usage.error = error;
      throw error;
    } finally {
      this.telemetry.track('installedExtension', usage);
    }
  }

  /**
   * Puts another version in the place of an installed extension, which runs until the new one has been checked, and again if
   * that doesn't run. One that the user has stopped stays stopped.
   */
  async updateFromImage(id: string, reference: string, reporter: DownloadReporter): Promise<void> {
    const image = await this.images.inspect(reference, reporter.signal);
    const extension = await this.#analyzeFromImage(image, reporter, id);
    await this.#install(extension, reporter, true);
  }

  async #installForDockerDesktop(
    image: ExtensionImage,
    reporter: DownloadReporter,
    extensionId: string | undefined,
  ): Promise<void> {
    const folder = await this.images.download(image, reporter);
    try {
      await this.dockerDesktopImages.setupContribution(
        { ...image, folder: folder.image, extensionId },
        reporter,
      );
    } finally {
      await folder.dispose();
    }
  }

  async #analyzeFromImage(
    image: ExtensionImage,
    reporter: DownloadReporter,
    expectedId?: string,
  ): Promise<PreparedExtension> {
    const { reference, isForDockerDesktop, place } = image;
    if (isForDockerDesktop) throw new Error(`Image ${reference} holds a Docker Desktop extension`);
    const installed = await this.extensionLoader.listExtensions();
    // The folder of all extensions may lie behind a link.
    const occupied = await realpath(place).catch(() => undefined);
    const occupant = installed.find(({ path }) => path === occupied);
    if (occupant && occupant.id !== expectedId) {
      throw new Error(`Extension ${occupant.name} is already installed`);
    }
    const folder = await this.images.download(image, reporter);
    try {
      const { id, manifest, path } = await this.images.analyze(folder);
      if (expectedId && id !== expectedId) {
        throw new Error(`Image ${reference} holds the extension ${id}, not ${expectedId}`);
      }
      await noteOrigin(path, reference);
      return { id, manifest, path, folder, image };
    } catch (error: unknown) {
      await folder.dispose();
      throw error;
    }
  }

  /** Puts the extension in place, after those that it needs and that aren't there. */
  async #install(
    extension: PreparedExtension,
    { log, signal }: DownloadReporter,
    isUpdate: boolean,
  ): Promise<void> {
    const { id, image } = extension;
    const prepared = [extension];
    try {
      await this.#checkState(id, isUpdate);
      try {
        await this.#analyzeTransitiveDependencies(extension, prepared, { log, signal });
      } catch (cause: unknown) {
        const message = `Error while installing extension ${image.reference}: ${messageOf(cause)}`;
        throw new Error(message, { cause });
      }
      if (!isUpdate && !(await this.confirmOverrides(prepared))) {
        throw new Error(`Installation of ${image.reference} cancelled.`);
      }
      signal?.throwIfAborted();
      await this.#queue.run('place', async () => {
        // Another installation, or the user, may have been faster.
        await this.#checkState(id, isUpdate);
        const installed = await this.#installedIds();
        const missing = prepared.filter(each => each === extension || !installed.has(each.id));
        for (const each of inDependencyOrder(missing.reverse())) {
          // What the user has stopped stays stopped by an update, but not when it is installed in place of a bundled one.
          if (!isUpdate || each !== extension) this.extensionLoader.ensureExtensionIsEnabled(each.id);
          if (!isUpdate && installed.has(each.id)) {
            log(
              `Extension ${each.id} replaces the bundled extension ${each.id}, which is restored if you uninstall it.`,
            );
          }
          const folder = { extensionPath: each.image.place, removable: true };
          await this.extensionLoader.installExtension(each.id, folder, () =>
            each.folder.putInPlace(each.path, folder.extensionPath),
          );
        }
        if (!isUpdate) await this.#requireRunning(missing);
      });
    } finally {
      await Promise.all(prepared.map(({ folder }) => folder.dispose()));
    }
  }

  /** Those that don't run stay all the same: a newer version may, or the user can give them what they lack. */
  async #requireRunning(extensions: readonly PreparedExtension[]): Promise<void> {
    const failures = (await this.extensionLoader.listExtensions())
      .filter(({ id, state }) => state === 'failed' && extensions.some(each => each.id === id))
      .map(({ displayName, error }) => `${displayName} was installed, but doesn't run. ${error?.message}`);
    if (failures.length > 0) throw new Error(failures.join('\n'));
  }

  /** What is installed can be updated; what isn't, or is only bundled, can be installed. */
  async #checkState(id: string, isUpdate: boolean): Promise<void> {
    const installed = (await this.extensionLoader.listExtensions()).find(info => info.id === id);
    if (isUpdate && !installed) throw new Error(`Extension ${id} is no longer installed`);
    if (!isUpdate && installed && !installed.bundled) {
      throw new Error(`Extension ${id} is already installed.`);
    }
  }

  async #installedIds(): Promise<Set<string>> {
    return new Set((await this.extensionLoader.listExtensions()).map(({ id }) => id));
  }

  /** Adds the members of the extension's pack and what it depends on, unless they are installed, and what those need. */
  async #analyzeTransitiveDependencies(
    { manifest }: PreparedExtension,
    prepared: PreparedExtension[],
    reporter: DownloadReporter,
  ): Promise<void> {
    const wanted = [...(manifest.extensionPack ?? []), ...(manifest.extensionDependencies ?? [])];
    if (wanted.length === 0) return;
    const present = await this.#installedIds();
    const isMissing = (id: string): boolean => !present.has(id) && !prepared.some(other => other.id === id);
    const fetchable = await this.catalog.getFetchableExtensions();
    const links = new Map(fetchable.map(({ extensionId, link }) => [extensionId, link]));
    const unavailable = wanted.filter(id => isMissing(id) && !links.has(id));
    if (unavailable.length > 0) {
      const ids = unavailable.join(', ');
      throw new Error(
        `Extension ${manifest.name} has missing installable dependencies: ${ids} from extensionPack attribute.`,
      );
    }
    for (const id of wanted) {
      const link = links.get(id);
      if (!link || !isMissing(id)) continue;
      reporter.log(`Analyzing image ${link}...`);
      const dependency = await this.#analyzeDependency(id, link, reporter);
      prepared.push(dependency);
      await this.#analyzeTransitiveDependencies(dependency, prepared, reporter);
    }
  }

  async #analyzeDependency(id: string, link: string, reporter: DownloadReporter): Promise<PreparedExtension> {
    try {
      const image = await this.images.inspect(link, reporter.signal);
      return await this.#analyzeFromImage(image, reporter, id);
    } catch (cause: unknown) {
      throw new Error(`Error while analyzing extension ${link}: ${messageOf(cause)}`, { cause });
    }
  }

  /** Asks before an extension takes the place of one that is part of the application. */
  async confirmOverrides(extensions: readonly Pick<PreparedExtension, 'id'>[]): Promise<boolean> {
    const installed = await this.extensionLoader.listExtensions();
    // Others that are there by now have been installed meanwhile, and stay.
    const replaced = installed.filter(info => info.bundled && extensions.some(({ id }) => id === info.id));
    for (const { displayName } of replaced) {
      const { response } = await this.messageBox.showMessageBox({
        title: 'Replace Extension?',
        message: `Are you sure you want to replace extension ${escapeMarkdown(displayName)}?`,
        detail: `Uninstalling the new extension restores the bundled ${displayName} extension.`,
        buttons: ['Replace', 'Cancel'],
        type: 'question',
      });
      if (response !== 'Replace') return false;
    }
    return true;
  }
}
