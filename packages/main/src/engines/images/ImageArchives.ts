import { join } from 'node:path';
import type { Readable } from 'node:stream';
import type { ContainerConnectionRef, EngineObjectRef } from '@velkor-desktop/core-api/engine-info';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { toTimestamp } from '../../files/toTimestamp.ts';
import type { Host } from '../../host/Host.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { createAbortController } from '../../tasks/createAbortController.ts';
import type { ArchiveFiles } from '../archives/ArchiveFiles.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation } from '../trackOperation.ts';
import { completeProgress } from './completeProgress.ts';

/** Moves images between engines and tar archives. */
export class ImageArchives {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
    private readonly host: Pick<Host, 'now'>,
    private readonly files: Pick<ArchiveFiles, 'write'>,
  ) {}

  /** Saves the image as it runs on its engine: not everybody takes one for several platforms. */
  saveImage(engineId: string, imageId: string, filePath: string, token?: CancellationToken): Promise<void> {
    return trackOperation(this.telemetry, 'imageSave', async () => {
      const { api } = this.connections.getMatchingProvider(engineId, 'container');
      const { signal } = createAbortController(token);
      let archive: Readable;
      try {
        const { Os, Architecture, Variant } = await api.getImage(imageId).inspect();
        // Images from elsewhere needn't say what they run on.
        const platform =
          Os && Architecture ? { os: Os, architecture: Architecture, variant: Variant } : undefined;
        archive = await api.getImages([imageId], signal, platform);
      } catch (error: unknown) {
        throw signal.aborted ? new Error('saveImage operation canceled') : error;
      }
      await this.files.write(archive, filePath, signal);
    });
  }

  /**
   * Writes one archive for each engine: with images of one engine the target is the file, with those of several it is the
   * folder. An engine that fails keeps no other from being saved.
   */
  async saveImages({
    images,
    outputTarget,
  }: {
    images: EngineObjectRef[];
    outputTarget: string;
  }): Promise<void> {
    const engines = Map.groupBy(images, ({ engineId }) => engineId);
    const time = toTimestamp(this.host.now());
    const failures: string[] = [];
    for (const [engineId, ofEngine] of engines) {
      const ids = ofEngine.map(({ id }) => id);
      const name = toFileName(engineId);
      const target = engines.size > 1 ? join(outputTarget, `${name}-images-${time}.tar`) : outputTarget;
      try {
        await this.files.write(await this.#openArchive(engineId, ids), target);
      } catch (error: unknown) {
        failures.push(`Unable to save images ${ids.join(', ')}. Error: ${messageOf(error)}\n`);
      }
    }
    if (failures.length > 0) throw new Error(failures.join(''));
  }

  async loadImages({
    provider,
    archives,
  }: {
    provider: ContainerConnectionRef;
    archives: string[];
  }): Promise<void> {
    const engine = this.connections.getMatchingEngineFromConnection(provider);
    const failures: string[] = [];
    for (const archive of archives) {
      try {
        await completeProgress(await engine.loadImage(archive));
      } catch (error: unknown) {
        failures.push(`Unable to load ${archive}. Error: ${messageOf(error)}\n`);
      }
    }
    if (failures.length > 0) throw new Error(failures.join(''));
  }

  async #openArchive(engineId: string, ids: string[]): Promise<Readable> {
    if (!this.connections.isApiAttached(engineId)) {
      throw new Error('No running provider for the matching images');
    }
    return this.connections.getMatchingEngine(engineId).getImages(ids);
  }
}

/** Connections are called whatever their owners like, while Windows has no files with some of the signs. */
function toFileName(engineId: string): string {
  return engineId.replace(/[<>:"/\\|?*]/g, sign => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`);
}
