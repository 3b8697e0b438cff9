import { randomBytes } from 'node:crypto';
import { cp, mkdir, readFile, realpath } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { inject, injectable } from 'inversify';
import { Directories } from '../../directories/Directories.ts';
import { isInside } from '../../files/isInside.ts';
import { Host } from '../../host/Host.ts';
import { ProductConfiguration } from '../../product/ProductConfiguration.ts';
import type { DownloadReporter } from '../installation/DownloadReporter.ts';
import { InstallationFolder } from '../installation/InstallationFolder.ts';
import { refuseStrayLinks } from '../installation/refuseStrayLinks.ts';
import { toFolderName } from '../toFolderName.ts';
import { BackendFiles } from './BackendFiles.ts';
import { ComposeProjects, getComposeProjectNameFromId } from './ComposeProjects.ts';
import { ContributionManager } from './ContributionManager.ts';
import type { DockerDesktopImages, UnpackedImage } from './DockerDesktopImages.ts';
import {
  type ExtensionMetadata,
  identifierOf,
  listFiles,
  loadMetadata,
  resolveIn,
  saveMetadata,
} from './ExtensionMetadata.ts';
import { enhanceCompose } from './enhanceCompose.ts';
import { RelayPorts } from './RelayPorts.ts';

/** Installs Docker Desktop extensions from the files of their images. */
@injectable()
export class ImageExtensionFiles implements DockerDesktopImages {
  constructor(
    @inject(ContributionManager) private readonly contributionManager: ContributionManager,
    @inject(ComposeProjects) private readonly composeProjects: ComposeProjects,
    @inject(RelayPorts) private readonly ports: RelayPorts,
    @inject(Directories) private readonly directories: Pick<Directories, 'getContributionStorageDir'>,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'appId'>,
  ) {}

  async setupContribution(image: UnpackedImage, { log, signal }: DownloadReporter): Promise<void> {
    const storage = this.directories.getContributionStorageDir();
    const place = join(storage, toFolderName(image.reference));
    const installation = await InstallationFolder.create(storage);
    try {
      const folder = installation.image;
      log('Filtering image content...');
      const copied = await this.#extractExtensionFiles(image.folder, folder, log);
      log('Loading metadata...');
      const label = (name: string): string | undefined => image.labels[`org.opencontainers.image.${name}`];
      const metadata = {
        ...copied,
        name: copied.name || label('title'),
        description: copied.description || label('description'),
        publisher: copied.publisher || label('vendor'),
        // Pages put a "v" before it themselves.
        version: copied.version || label('version')?.replace(/^v/, ''),
        extensionId: image.extensionId ?? copied.extensionId,
      };
      const hasBackend = Boolean(metadata.vm?.composefile || metadata.vm?.image);
      this.#refuseOthersName(identifierOf(metadata), place);
      await saveMetadata(folder, metadata);
      if (hasBackend) {
        log('Check compose being setup...');
        const program = await this.composeProjects.findComposeBinary();
        if (!program) throw new Error('Compose binary not found.');
        log(`Compose binary found at ${program}.`);
        log('Enhance compose file...');
        await this.#writeComposeFile(folder, image.permanentName, metadata);
        // Meanwhile the former page still has its backend.
        const ownImage = await new BackendFiles(folder).readImage();
        if (ownImage) {
          log(`Pulling image ${ownImage}...`);
          await this.composeProjects.pull(identifierOf(metadata), ownImage, signal);
        }
      }
      signal?.throwIfAborted();

      const { vmCustomizedComposeFile: formerBackend } = await new BackendFiles(place).read();
      if (formerBackend && !hasBackend) await this.#stopBackend(place);
      const takeBack = await installation.putInPlace(folder, place);
      try {
        await this.#startBackend(place, log);
        signal?.throwIfAborted();
      } catch (error: unknown) {
        // The former one takes over the containers, and with them its data.
        if (!formerBackend) await tryBackend(() => this.#stopBackend(place));
        await takeBack();
        if (formerBackend) await tryBackend(() => this.#startBackend(place, log));
        throw error;
      }
      await this.contributionManager.scan();
      log('Extension Successfully installed.');
    } finally {
      await installation.dispose();
    }
  }

  /** Copies what the metadata names. Programs for this platform get into the folder `host`. */
  async #extractExtensionFiles(
    image: string,
    folder: string,
    log: (line: string) => void,
  ): Promise<ExtensionMetadata> {
    const root = await realpath(image);
    const copy = async (path: string, target = path): Promise<void> => {
      const source = resolveIn(root, path);
      if (!isInside(root, await realpath(source))) {
        throw new Error(`Malformed extension: ${path} is a link that leads out of it`);
      }
      await cp(source, resolveIn(folder, target), { recursive: true, verbatimSymlinks: true });
    };
    const metadata = await loadMetadata(root);
    const { files, programs } = listFiles(metadata, this.host.platform);
    await mkdir(folder);
    for (const path of files) await copy(path);
    for (const path of programs) {
      const name = basename(path);
      log(`Copying host file ${name}.`);
      await copy(path, join('host', name));
    }
    await refuseStrayLinks(folder);
    return metadata;
  }

  async #writeComposeFile(
    folder: string,
    image: string,
    { vm, ...metadata }: ExtensionMetadata,
  ): Promise<void> {
    const document = vm?.composefile
      ? await readComposeFile(resolveIn(folder, vm.composefile))
      : { services: { backend: { image: vm?.image } } };
    const access = { port: await this.ports.next(), key: randomBytes(16).toString('hex') };
    const socket = vm?.exposes?.socket;
    const compose = enhanceCompose(document, {
      image,
      service: vm?.composefile ? undefined : 'backend',
      extensionId: identifierOf(metadata),
      appId: this.product.appId,
      socket,
      access,
    });
    await new BackendFiles(folder).write(compose, {
      port: socket ? access.port : undefined,
      key: access.key,
      image,
    });
  }

  async #startBackend(folder: string, log: (line: string) => void): Promise<void> {
    const files = new BackendFiles(folder);
    const { vmCustomizedComposeFile: composeFile } = await files.read();
    if (!composeFile) return;
    const id = identifierOf(await loadMetadata(folder));
    log('Starting compose project...');
    await this.composeProjects.startVM(id, composeFile, await files.readImage());
    await this.composeProjects.waitForRunningState(id);
  }

  async #stopBackend(folder: string): Promise<void> {
    const { vmCustomizedComposeFile: composeFile } = await new BackendFiles(folder).read();
    if (composeFile) await this.composeProjects.stop(identifierOf(await loadMetadata(folder)), composeFile);
  }

  /** By its name an extension gets at its backend, and at its programs. */
  #refuseOthersName(id: string, place: string): void {
    const namesake = this.contributionManager
      .listContributions()
      .find(
        other =>
          getComposeProjectNameFromId(other.extensionId) === getComposeProjectNameFromId(id) &&
          other.storagePath !== place,
      );
    if (namesake) throw new Error(`Extension ${namesake.extensionId} is already installed`);
  }
}

async function readComposeFile(path: string): Promise<unknown> {
  const { parseDocument } = await import('yaml');
  const { toPlainData } = await import('@velkor-desktop/system/toPlainData');
  const document = parseDocument(await readFile(path, 'utf-8'), { merge: true });
  if (document.errors[0]) throw document.errors[0];
  return toPlainData(document);
}

/** After a failure, of which another may be a consequence. */
async function tryBackend(work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (error: unknown) {
    console.warn('Unable to bring back the former state of an extension', error);
  }
}
