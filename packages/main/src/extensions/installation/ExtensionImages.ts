/*
 * Takes an image from its reference to an extension that has been checked, in three steps that
 * callers run in order. First inspect() reads the labels and settles the digest, then download()
 * unpacks exactly that digest into a new folder, and analyze() looks for an extension in it. An
 * image for Docker Desktop takes only the first two steps here, as analyze() expects the layout of
 * the application's own extensions. Each step fails with a message meant for the user.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { inject, injectable } from 'inversify';
import { raceWithAbort } from '../../async/raceWithAbort.ts';
import { Directories } from '../../directories/Directories.ts';
import { ImageRegistry } from '../../imageRegistry/ImageRegistry.ts';
import { ProductConfiguration } from '../../product/ProductConfiguration.ts';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { ExtensionAnalyzer } from '../ExtensionAnalyzer.ts';
import { toFolderName } from '../toFolderName.ts';
import { toRepository } from '../toRepository.ts';
import type { DownloadReporter } from './DownloadReporter.ts';
import { InstallationFolder } from './InstallationFolder.ts';
import { refuseStrayLinks } from './refuseStrayLinks.ts';

const REQUIRED_LABELS = ['title', 'description', 'vendor'].map(name => `org.opencontainers.image.${name}`);
const DOCKER_DESKTOP_LABEL = 'com.docker.desktop.extension.api.version';

/** What an image says of itself before it is downloaded. */
export interface ExtensionImage {
  reference: string;
  /** The same image by its digest: soon the reference may stand for another one. */
  permanentName: string;
  labels: Record<string, string>;
  isForDockerDesktop: boolean;
  /** Where its extension gets to. */
  place: string;
}

/** Finds out which images hold extensions, and unpacks them where they harm nobody. */
@injectable()
export class ExtensionImages {
  constructor(
    @inject(ImageRegistry) private readonly imageRegistry: Pick<ImageRegistry, 'images' | 'downloads'>,
    @inject(ExtensionAnalyzer) private readonly extensionAnalyzer: ExtensionAnalyzer,
    @inject(Directories) private readonly directories: Pick<Directories, 'getPluginsDirectory'>,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'name' | 'appId'>,
  ) {}

  /** Fails with the reason when the image holds no extension. */
  async inspect(reference: string, signal?: AbortSignal): Promise<ExtensionImage> {
    // The search takes no signal itself, so the race is what lets a cancellation end the wait for
    // a slow registry.
    const { permanentName, labels } = await raceWithAbort(this.#find(reference), signal);
    const refusal = `Image ${reference} is not a ${this.product.name} Extension`;
    if (!labels) throw new Error(`${refusal}. Unable to grab image config labels.`);
    const [title, ...others] = REQUIRED_LABELS.map(name => labels[name]);
    const isOwn = `${this.product.appId}.api.version` in labels;
    // An image that carries both labels counts as one of the application's own.
    const isForDockerDesktop = !isOwn && DOCKER_DESKTOP_LABEL in labels;
    // The title must not be empty, whereas description and vendor only have to be present: an
    // empty vendor passes, a missing one doesn't.
    if (!title || others.includes(undefined) || !(isOwn || isForDockerDesktop)) throw new Error(refusal);
    const place = join(this.directories.getPluginsDirectory(), toFolderName(reference));
    return { reference, permanentName, labels, isForDockerDesktop, place };
  }

  async #find(
    reference: string,
  ): Promise<{ permanentName: string; labels: Record<string, string> | undefined }> {
    const { images } = this.imageRegistry;
    try {
      const permanentName = `${toRepository(reference)}@${await images.findPermanentDigest(reference)}`;
      // Asks by digest and not by reference, so that the labels checked here belong to the same
      // image that is downloaded later.
      return { permanentName, labels: await images.getImageConfigLabels(permanentName) };
    } catch (cause: unknown) {
      throw new Error(`Error while analyzing image: ${messageOf(cause)}`, { cause });
    }
  }

  /** The folder is the caller's to dispose. */
  async download(
    { permanentName, isForDockerDesktop }: ExtensionImage,
    { log, progress, signal }: DownloadReporter,
  ): Promise<InstallationFolder> {
    // Lies inside the folder of all extensions, so a folder that isn't disposed would stay behind
    // among the installed ones.
    const folder = await InstallationFolder.create(this.directories.getPluginsDirectory());
    try {
      log('Downloading and extract layers...');
      await this.imageRegistry.downloads.downloadAndExtractImage(
        permanentName,
        folder.image,
        report => {
          log(report.message);
          progress?.(report.progress);
        },
        { isForContainers: isForDockerDesktop, signal },
      );
      return folder;
    } catch (error: unknown) {
      // After a failure no caller gets hold of the folder, so it has to be removed here.
      await folder.dispose();
      throw error;
    }
  }

  /** Finds the extension in an unpacked image. Fails when it couldn't run. */
  async analyze({ image }: InstallationFolder): Promise<AnalyzedExtension> {
    const extensionPath = join(image, 'extension');
    if (!existsSync(extensionPath)) {
      throw new Error('Malformed extension: the image does not contain an /extension folder');
    }
    // Has to come before the analysis, which reads files from this folder and could otherwise
    // follow a link out of it.
    await refuseStrayLinks(extensionPath);
    const extension = await this.extensionAnalyzer
      .analyzeExtension({ extensionPath, removable: true })
      .catch((cause: unknown) => {
        throw new Error(`Error while analyzing extension: ${messageOf(cause)}`, { cause });
      });
    const { error, isBuilt, manifest } = extension;
    // The analyzer can also report a problem in its result instead of throwing, so both ways have
    // to end in a failure.
    if (error) throw new Error(`Could not load extension: ${error}`);
    if (!isBuilt) {
      throw new Error(`Could not load extension: its main file ${manifest.main} is missing`);
    }
    return extension;
  }
}
