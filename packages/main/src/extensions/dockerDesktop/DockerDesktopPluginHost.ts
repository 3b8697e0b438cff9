/*
 * Turns the name of an image into an installed extension. The image is pulled by the first running
 * engine, checked for its labels, and opened through a container that is created but not started.
 * The files go to a temporary folder, which is handed to `DockerDesktopImages` to be set up and is
 * disposed of whether that succeeds or not. The image itself is removed afterwards if this install
 * brought it and no backend needs it.
 */
import { createWriteStream } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type Dockerode from 'dockerode';
import { inject, injectable } from 'inversify';
import { Directories } from '../../directories/Directories.ts';
import { ContainerProviderRegistry } from '../../engines/ContainerProviderRegistry.ts';
import type { EngineClient } from '../../engines/client/EngineClient.ts';
import { Host } from '../../host/Host.ts';
import { extractImageDataFromImageName } from '../../imageRegistry/ImageReferenceParts.ts';
import { unpackLayer } from '../../imageRegistry/unpackLayer.ts';
import { InstallationFolder } from '../installation/InstallationFolder.ts';
import { DockerDesktopImages } from './DockerDesktopImages.ts';
import { listFiles, loadMetadata, METADATA_FILE, resolveIn } from './ExtensionMetadata.ts';

/**
 * Each must have a value: an image with an empty title is refused like one without a title.
 */
const LABELS = [
  'org.opencontainers.image.title',
  'org.opencontainers.image.description',
  'org.opencontainers.image.vendor',
  'com.docker.desktop.extension.api.version',
] as const;

/** Installs Docker Desktop extensions from images that an engine pulls. */
@injectable()
export class DockerDesktopPluginHost {
  constructor(
    @inject(ContainerProviderRegistry)
    private readonly engines: Pick<ContainerProviderRegistry, 'connections' | 'images' | 'imageTransfers'>,
    @inject(DockerDesktopImages) private readonly dockerDesktopImages: DockerDesktopImages,
    @inject(Directories) private readonly directories: Pick<Directories, 'getContributionStorageDir'>,
    @inject(Host) private readonly host: Pick<Host, 'platform'>,
  ) {}

  /** Fails with the reason. */
  async handlePluginInstall(imageName: string, log: (line: string) => void): Promise<void> {
    // Both stand for the same engine: the registry's services take the connection, while
    // containers and the removal of the image go through the client.
    const [connection, engine] = this.#findEngine();
    // Has to be asked before the pull, after which an image of the user's looks the same as one
    // that was just brought.
    const wasThere = await this.engines.images.resolveImage(connection, imageName);
    await this.#pull(connection, imageName, log);

    log('Check if image is a Docker Desktop Extension...');
    // Asked again, as the pull can have put another image under the name. From here to the
    // unpacking its id is used, so that labels and files come from one image even if the tag
    // moves.
    const found = await this.engines.images.resolveImage(connection, imageName);
    if (!found) throw new Error(`Not able to find image ${imageName}`);
    const { Config, RepoDigests } = await engine.getImage(found.Id).inspect();
    const labels = Config.Labels ?? {};
    if (!LABELS.every(label => labels[label])) {
      throw new Error(`Image ${imageName} is not a Docker Desktop Extension`);
    }

    // Created only after the checks, so a refused image leaves no folder behind.
    const unpacked = await InstallationFolder.create(this.directories.getContributionStorageDir());
    try {
      log('Grabbing image content...');
      const hasBackend = await this.#unpack(engine, found.Id, unpacked.image, log);
      // An image can have digests from several repositories, so the one of the requested
      // repository is picked: `localhost:5000/acme/page` becomes
      // `localhost:5000/acme/page@sha256:…`. If there is none, the name is used as it was given.
      await this.dockerDesktopImages.setupContribution(
        {
          reference: imageName,
          permanentName: RepoDigests?.find(name => isSameRepository(name, imageName)) ?? imageName,
          labels,
          folder: unpacked.image,
        },
        { log },
      );
      // The backend runs from the image.
      if (!wasThere && !hasBackend) await removeImage(engine, imageName);
    } finally {
      // The folder is gone once this method ends, so `setupContribution` must have taken what it
      // needs by the time its promise resolves.
      await unpacked.dispose();
    }
  }

  #findEngine(): [ContainerConnectionRef, EngineClient] {
    try {
      return this.engines.connections.getFirstRunningConnection();
    } catch (cause: unknown) {
      throw new Error('No provider is running. Please start a provider.', { cause });
    }
  }

  async #pull(
    connection: ContainerConnectionRef,
    imageName: string,
    log: (line: string) => void,
  ): Promise<void> {
    log(`Pulling image ${imageName}...`);
    try {
      // Progress without a status is not logged.
      await this.engines.imageTransfers.pullImage(connection, imageName, ({ status }) => {
        if (status) log(status);
      });
    } catch (cause: unknown) {
      throw new Error(`Error while pulling image: ${messageOf(cause)}`, { cause });
    }
  }

  /** Gets only the files of the extension, since its backend's can be many. Answers whether it has one. */
  async #unpack(
    engine: EngineClient,
    imageId: string,
    folder: string,
    log: (line: string) => void,
  ): Promise<boolean> {
    // It never starts.
    const container = await engine.createContainer({ Image: imageId, Entrypoint: ['/bin/sh'] });
    // From here on the container exists, and must be removed even if a file is missing from the
    // image.
    try {
      log('Extracting image content...');
      // Comes first, since the metadata names the other files.
      await copyFrom(container, METADATA_FILE, folder);
      const metadata = await loadMetadata(folder);
      const { files, programs } = listFiles(metadata, this.host.platform);
      // One after the other, because every copy writes to the same archive file in the folder.
      for (const path of [...files, ...programs]) await copyFrom(container, path, folder);
      return metadata.vm !== undefined;
    } finally {
      // A failure here is only logged, so that it neither spoils a finished copy nor hides the
      // error that ended it.
      await container.remove().catch((error: unknown) => console.warn('Unable to remove container', error));
    }
  }
}

/** Engines may write a short name out. */
function isSameRepository(one: string, other: string): boolean {
  // Tags are left out of the comparison, since a digest replaces them in the names that the engine
  // lists.
  const { registryURL, name } = extractImageDataFromImageName(one);
  const parts = extractImageDataFromImageName(other);
  return parts.registryURL === registryURL && parts.name === name;
}

/** By its name, since the user may have the same image under another one. */
async function removeImage(engine: EngineClient, imageName: string): Promise<void> {
  // By now the extension is in place, so an image that can't be removed does not make the install
  // fail.
  try {
    await engine.getImage(imageName).remove();
  } catch (error: unknown) {
    console.warn(`Unable to remove the image ${imageName}, which is no longer needed`, error);
  }
}

async function copyFrom(container: Dockerode.Container, path: string, folder: string): Promise<void> {
  // The engine's archive starts with the last part of the path, so it is unpacked one level
  // higher: `ui/dist` comes as `dist/…`, and goes into `ui` to end up at `ui/dist`.
  const parent = dirname(resolveIn(folder, path));
  await mkdir(parent, { recursive: true });
  const archive = join(folder, '.archive.tar');
  await pipeline(await container.getArchive({ path: `/${path}` }), createWriteStream(archive));
  await unpackLayer(archive, parent);
  // Leaves just the image's files for the setup. After an error the archive stays, until the
  // install disposes of the whole folder.
  await rm(archive);
}
