/*
 * Turns a context folder and its options into an image on one engine, and relays the progress.
 * `buildImage` picks the engine, opens the context and lets `#start` begin the build, then reads
 * the engine's stream to its end, passing text to the callback and collecting reports. `#start`
 * takes one of three ways: no context for a remote source, a BuildKit session, or a packed
 * archive. Callback calls are awaited, so a slow listener slows down the reading.
 */
import type { Readable } from 'node:stream';
import type { BuildImageOptions, ImageBuildEventCallback } from '@velkor-desktop/api';
import type { ImageBuildProgress } from '@velkor-desktop/core-api/image-progress';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { RegistryCredentials } from '../../imageRegistry/RegistryCredentials.ts';
import { BuildTrace, type EngineBuildReport } from '../buildkit/BuildTrace.ts';
import { buildInSession } from '../buildkit/buildInSession.ts';
import { hasBuildKit } from '../buildkit/hasBuildKit.ts';
import { BuildContext } from '../builds/BuildContext.ts';
import { checkPlatform } from '../builds/checkPlatform.ts';
import { packBuildContext } from '../builds/packBuildContext.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation, withoutText } from '../trackOperation.ts';
import { readProgress } from './readProgress.ts';

/** May answer with a promise, to get no more before it is kept. */
type BuildListener = (...event: Parameters<ImageBuildEventCallback>) => unknown;

/** Builds images of folders with a Containerfile. */
export class ImageBuilds {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
    private readonly credentials: RegistryCredentials,
  ) {}

  /** Answers all that the engine has reported, or only which image it has built: the output can be very long. */
  buildImage(
    contextFolder: string,
    callback: BuildListener,
    { provider, ...options }: BuildImageOptions = {},
    keepsOutput = true,
  ): Promise<ImageBuildProgress[]> {
    // Finding the engine and opening the context come before any event: if they fail, the promise
    // rejects and the callback hears nothing.
    const build = async (): Promise<ImageBuildProgress[]> => {
      const engine = provider
        ? this.connections.getMatchingEngineFromConnection(provider)
        : this.connections.getFirstRunningConnection()[1];
      // The engine fetches what is elsewhere itself.
      const context = options.remote
        ? undefined
        : await BuildContext.open(contextFolder, options.containerFile);
      // Stands outside of the `try`, since `#start` reports its own failures as `error`. Only
      // errors from reading or checking end in `finish` with a message.
      const stream = await this.#start(engine, context, callback, options);
      await callback('stream', `Building image ${options.tag ?? ''}...\r\n`);
      const reports: ImageBuildProgress[] = [];
      const trace = new BuildTrace();
      let id: string | undefined;
      try {
        for await (const engineReport of readProgress<EngineBuildReport>(stream)) {
          const report = trace.read(engineReport);
          if (keepsOutput || report.aux) reports.push(report);
          if (report.stream) await callback('stream', report.stream);
          else if (report.error) await callback('error', report.error);
          // Reports without an id leave the last one standing, so this ends up as the id that was
          // named last.
          id = report.aux?.ID ?? id;
        }
        const { platform, target } = options;
        // Without a context there is no Containerfile to compare with, so remote builds skip the
        // check. It runs once the image exists, and a mismatch still fails the build.
        if (id && platform && context) {
          const { containerfile } = context;
          await checkPlatform(engine, { id, platform, containerfile, target, warnings: trace.warnings });
        }
      } catch (error: unknown) {
        await callback('finish', messageOf(error));
        throw error;
      }
      await callback('finish', '');
      return reports;
    };
    return trackOperation(this.telemetry, 'buildImage', build, {}, withoutText);
  }

  async #start(
    engine: EngineClient,
    context: BuildContext | undefined,
    callback: BuildListener,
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
  ): Promise<Readable> {
    const registryconfig = await this.credentials.getRegistryConfig(validateRegistries);
    if (context) {
      const text = `Uploading the build context from ${context.folder}...Can take a while...\r\n`;
      await callback('stream', text);
    }
    const abortSignal = abortController?.signal;
    // `rest` comes first so that the entries below win. An empty string becomes `undefined`, while
    // a list in `cachefrom` is sent as JSON: `['a']` gives `["a"]`.
    const query = {
      ...rest,
      dockerfile: containerFile,
      t: tag,
      // Engines take these as given even when they are empty.
      extrahosts: extrahosts || undefined,
      cachefrom: Array.isArray(cachefrom) ? JSON.stringify(cachefrom) : cachefrom || undefined,
      buildargs: buildargs || undefined,
      labels: labels || undefined,
      pull: pull || undefined,
    };
    try {
      // The `await` in these returns matters: without it a rejection would pass by the `catch`
      // below, unreported.
      if (!context) return await engine.build(undefined, query, { registryconfig, abortSignal });
      if (await hasBuildKit(engine, rest)) {
        return await buildInSession(engine, context, query, registryconfig, abortSignal);
      }
      // Packing tells under which name the Containerfile lies in the archive. That name replaces
      // `containerFile`, which may point outside of the context.
      const { archive, containerfile: dockerfile } = await packBuildContext(context, abortSignal);
      return await engine.build(archive, { ...query, dockerfile }, { registryconfig, abortSignal });
    } catch (error: unknown) {
      // Who has cancelled the build knows why it ends.
      if (!abortSignal?.aborted) {
        console.error('error in buildImage', error);
        await callback('error', messageOf(error));
      }
      throw error;
    }
  }
}
