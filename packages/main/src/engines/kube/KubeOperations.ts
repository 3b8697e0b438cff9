/*
 * Generates Kubernetes YAML from what an engine runs, and plays YAML on an engine. When a build is
 * wanted, the engine's version is checked first, then the YAML is read for images that have a
 * folder to build from. If there are some, an archive goes to the engine, otherwise the plain
 * YAML. Both operations run inside trackOperation.
 */
import { Readable } from 'node:stream';
import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import type { KubePlayOptions, KubePlayReport, KubePlaySource } from '@velkor-desktop/core-api/kube-play';
import { coerce } from 'semver';
import { requireDefined } from '../../errors/requireDefined.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { isVersionBelow } from '../client/isVersionBelow.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation } from '../trackOperation.ts';
import { KubePlayContext } from './KubePlayContext.ts';

/** What Velkor engines do with Kubernetes YAML. */
export class KubeOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  /** YAML for containers and pods of one engine. */
  generateVelkorKube(engineId: string, names: string[]): Promise<string> {
    // The engine is looked up inside the callback, so that a failed lookup, too, rejects the
    // promise within the tracked operation.
    return trackOperation(this.telemetry, 'generateVelkorKube', async () =>
      this.connections.getMatchingVelkorEngineLibVelkor(engineId).generateKube(names),
    );
  }

  /** Makes the pods, and what else the engine knows, of YAML. */
  playKube(
    source: KubePlaySource,
    connection: ContainerConnectionRef,
    { build = false, replace = false, abortSignal }: KubePlayOptions & { abortSignal?: AbortSignal } = {},
  ): Promise<KubePlayReport> {
    const play = async (): Promise<KubePlayReport> => {
      const provider = this.connections.getMatchingContainerProvider(connection);
      const client = requireDefined(provider.libvelkorApi, 'No provider with a running engine');
      // Without build the YAML is neither read nor checked here, and what is wrong with it is left
      // to the engine.
      const context = build ? await this.#findBuildContext(source, provider) : undefined;
      if (context) return client.playKube(await context.build(), { replace, abortSignal, isArchive: true });
      // A path is passed on as a string, text as a stream with a single chunk.
      const yaml = source.type === 'path' ? source.value : Readable.from([source.value]);
      return client.playKube(yaml, { replace, abortSignal });
    };
    return trackOperation(this.telemetry, 'playKube', play, { build, replace });
  }

  /** Nothing when there is nothing to build. */
  async #findBuildContext(
    { type, value }: KubePlaySource,
    { api, connection }: AttachedProvider,
  ): Promise<KubePlayContext | undefined> {
    const { Version } = await api.version();
    // coerce gives null when it finds no version number, and there would be nothing to compare
    // with 5.3.0.
    if (!coerce(Version)) throw new Error(`api version cannot be coerced ${Version}`);
    if (isVersionBelow(Version, '5.3.0')) {
      throw new Error(
        `kube play build is not supported on ${connection.name}: Velkor 5.3.0 and above supports this feature`,
      );
    }
    // Only a path brings a folder along. From text the context never has build folders, but its
    // YAML is still checked and can be refused.
    const context = await (type === 'path'
      ? KubePlayContext.fromFile(value)
      : KubePlayContext.fromContent(value));
    return context.getBuildContexts().length > 0 ? context : undefined;
  }
}
