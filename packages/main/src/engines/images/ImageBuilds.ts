import type { BuildImageOptions, ImageBuildEventCallback } from '@velkor-desktop/api';
import type { ImageBuildProgress } from '@velkor-desktop/core-api/image-progress';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { RegistryCredentials } from '../../imageRegistry/RegistryCredentials.ts';
import { BuildContext } from '../builds/BuildContext.ts';
import { packBuildContext } from '../builds/packBuildContext.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation, withoutText } from '../trackOperation.ts';
import { completeProgress } from './completeProgress.ts';

/** Builds images of folders with a Containerfile. */
export class ImageBuilds {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
    private readonly credentials: RegistryCredentials,
  ) {}

  /** Answers all that the engine has reported. */
  buildImage(
    contextFolder: string,
    callback: ImageBuildEventCallback,
    { provider, ...options }: BuildImageOptions = {},
  ): Promise<ImageBuildProgress[]> {
    const build = async (): Promise<ImageBuildProgress[]> => {
      const engine = provider
        ? this.connections.getMatchingEngineFromConnection(provider)
        : this.connections.getFirstRunningConnection()[1];
      const stream = await this.#start(engine, contextFolder, callback, options);
      callback('stream', `Building image ${options.tag ?? ''}...\r\n`);
      const reports: ImageBuildProgress[] = [];
      try {
        await completeProgress<ImageBuildProgress>(stream, report => {
          reports.push(report);
          if (report.stream) callback('stream', report.stream);
          else if (report.error) callback('error', report.error);
        });
      } catch (error: unknown) {
        callback('finish', messageOf(error));
        throw error;
      }
      callback('finish', '');
      return reports;
    };
    return trackOperation(this.telemetry, 'buildImage', build, {}, withoutText);
  }

  async #start(
    engine: EngineClient,
    contextFolder: string,
    callback: ImageBuildEventCallback,
    {
      containerFile,
      tag,
      abortController,
      validateRegistries,
      extrahosts,
      cachefrom,
      buildargs,
      labels,
      pull,
      ...rest
    }: Omit<BuildImageOptions, 'provider'>,
  ) {
    const registryconfig = await this.credentials.getRegistryConfig(validateRegistries);
    callback('stream', `Uploading the build context from ${contextFolder}...Can take a while...\r\n`);
    const abortSignal = abortController?.signal;
    const context = await BuildContext.open(contextFolder, containerFile);
    const { archive, containerfile } = await packBuildContext(context, abortSignal);
    const query = {
      ...rest,
      dockerfile: containerfile,
      t: tag,
      // Engines take these as given even when they are empty.
      extrahosts: extrahosts || undefined,
      cachefrom: Array.isArray(cachefrom) ? JSON.stringify(cachefrom) : cachefrom || undefined,
      buildargs: buildargs || undefined,
      labels: labels || undefined,
      pull: pull || undefined,
    };
    try {
      return await engine.build(archive, query, { registryconfig, abortSignal });
    } catch (error: unknown) {
      // Who has cancelled the build knows why it ends.
      if (!abortSignal?.aborted) {
        console.error('error in buildImage', error);
        callback('error', messageOf(error));
      }
      throw error;
    }
  }
}
