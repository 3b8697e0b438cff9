/*
 * Collects containers, pods, networks, volumes and secrets from the attached engines into flat
 * lists. Each list method gives `#gather` a function for one engine; `#gather` runs it for all of
 * them in parallel, applies the time limit, turns failures into empty lists and records the use.
 * Items carry the origin of their engine, so that callers can tell them apart after merging. The
 * existence checks search these lists instead of asking an engine directly, so they inherit this
 * tolerance of failures.
 */
import type { ContainerInfo, SimpleContainerInfo } from '@velkor-desktop/core-api/container-info';
import type { NetworkInfo } from '@velkor-desktop/core-api/network-info';
import type { PodInfo } from '@velkor-desktop/core-api/pod-info';
import type { SecretInfo } from '@velkor-desktop/core-api/secret-info';
import type { VolumeListInfo } from '@velkor-desktop/core-api/volume-info';
import type { Host } from '../host/Host.ts';
import type { UsageTracker } from '../telemetry/UsageTracker.ts';
import { EngineError } from './client/EngineError.ts';
import type { AttachedProvider, EngineConnections } from './EngineConnections.ts';
import type { EngineEvents } from './EngineEvents.ts';
import type { ListingTimeLimit } from './ListingTimeLimit.ts';
import { listVolumesOf } from './listVolumesOf.ts';
import { originOf, typedOriginOf } from './originOf.ts';
import { fromDockerContainer, fromVelkorContainer } from './toContainerInfo.ts';
import { toSecretInfo } from './toSecretInfo.ts';

/** Lists what all engines have. An engine that fails contributes nothing and keeps nobody from seeing the others. */
export class ResourceListings {
  constructor(
    private readonly connections: EngineConnections,
    private readonly events: EngineEvents,
    private readonly telemetry: UsageTracker,
    private readonly host: Host,
    private readonly timeLimit: ListingTimeLimit,
  ) {}

  listContainers(): Promise<ContainerInfo[]> {
    return this.#gather('listContainers', async provider => {
      const { api, libvelkorApi } = provider;
      const origin = typedOriginOf(provider);
      // Without the libvelkor API the containers come from the general listing, and no pods are
      // looked up for them.
      if (!libvelkorApi) {
        const containers = await api.listContainers({ all: true });
        // Taken once after the answer, so that all containers of this engine are converted against
        // the same moment.
        const now = this.host.now();
        return containers.map(container => fromDockerContainer(container, origin, now));
      }
      // The two requests run side by side. If either fails, this engine contributes no containers
      // at all, not containers without their pods.
      const [containers, pods] = await Promise.all([
        libvelkorApi.listVelkorContainers({ all: true }),
        libvelkorApi.listPods(),
      ]);
      // A later entry in a `Map` replaces an earlier one with the same key, so the reversal makes
      // the first listed pod win. If pods A and B both name container c, the entries come as B,
      // then A, and A stays.
      const podsByContainer = new Map(
        pods.toReversed().flatMap(({ Id: id, Name: name, Status: status, Containers }) => {
          const pod = { id, name, status, engineId: provider.id };
          return Containers.map(container => [container.Id, pod] as const);
        }),
      );
      // A container that is in no pod gets undefined here.
      return containers.map(container =>
        fromVelkorContainer(container, origin, podsByContainer.get(container.Id)),
      );
    });
  }

  /**
   * The signal goes to the request of each engine. A request that rejects because of it is caught
   * in `#gather`, so the caller gets a shorter or empty list and no error.
   */
  listSimpleContainers(abortController?: AbortController): Promise<SimpleContainerInfo[]> {
    return this.#gather('listSimpleContainers', async provider => {
      const containers = await provider.api.listContainers({
        all: true,
        abortSignal: abortController?.signal,
      });
      return containers.map(container => ({ ...container, ...typedOriginOf(provider) }));
    });
  }

  async listSimpleContainersByLabel(
    label: string,
    value: string,
    abortController?: AbortController,
  ): Promise<SimpleContainerInfo[]> {
    // The label is compared here and not by the engines, so all containers are fetched first. The
    // value has to match exactly.
    const containers = await this.listSimpleContainers(abortController);
    return containers.filter(container => container.Labels[label] === value);
  }

  listPods(): Promise<PodInfo[]> {
    return this.#gather('listPods', async provider => {
      // An engine without the libvelkor API has an empty list of pods, which doesn't count as a
      // failure.
      const pods = (await provider.libvelkorApi?.listPods()) ?? [];
      return pods.map(pod => ({ ...pod, ...originOf(provider), kind: 'velkor' as const }));
    });
  }

  listNetworks(): Promise<NetworkInfo[]> {
    return this.#gather('listNetworks', async provider => {
      const networks = await provider.api.listNetworks();
      return networks.map(network => ({ ...network, ...typedOriginOf(provider) }));
    });
  }

  /** One record for each engine. With `fetchUsage` an engine measures them, which can take minutes. */
  listVolumes(fetchUsage = false): Promise<VolumeListInfo[]> {
    // Measuring runs without the time limit, since `isQuick` is false just when the usage is
    // wanted. The record stands in an array because `#gather` flattens one level.
    return this.#gather(
      'listVolumes',
      async provider => [await listVolumesOf(provider, fetchUsage)],
      !fetchUsage,
    );
  }

  listSecrets(): Promise<SecretInfo[]> {
    return this.#gather('listSecrets', async provider => {
      const secrets = await provider.api.listSecrets().catch(emptyOutsideOfSwarm);
      return secrets.map(secret => toSecretInfo(secret, typedOriginOf(provider)));
    });
  }

  /**
   * False can also mean that the container's engine failed or took too long, as its containers are
   * then absent from the list.
   */
  async containerExist(id: string): Promise<boolean> {
    return (await this.listContainers()).some(container => container.Id === id);
  }

  async volumeExist(name: string, engineId: string): Promise<boolean> {
    const volumes = (await this.listVolumes()).flatMap(list => list.Volumes);
    // Name and engine must both match, as volumes on two engines can share a name.
    return volumes.some(volume => volume.Name === name && volume.engineId === engineId);
  }

  async podExist(kind: string, name: string, engineId: string): Promise<boolean> {
    return (await this.listPods()).some(
      pod => pod.kind === kind && pod.Name === name && pod.engineId === engineId,
    );
  }

  /** Asks all engines at once; what they have stands in the order in which they were registered. */
  async #gather<Item>(
    event: string,
    list: (provider: AttachedProvider) => Promise<Item[]>,
    isQuick = true,
  ): Promise<Item[]> {
    // Shared by the parallel calls below. It has room for one error, so if several engines fail,
    // the last to do so is the one recorded.
    const properties: Record<string, unknown> = {};
    const lists = await Promise.all(
      this.connections.attached.map(async provider => {
        // Caught for each engine, because `Promise.all` would otherwise reject the whole listing
        // at the first failure.
        try {
          // The request is already under way when the limit is applied to its promise.
          const listing = list(provider);
          return await (isQuick ? this.timeLimit.apply(provider, event, listing) : listing);
        } catch (error: unknown) {
          // Only the console output depends on `notify`; the error goes into the telemetry either
          // way.
          if (this.events.notify) console.log('error in engine', provider.name, error);
          properties.error = error;
          return [];
        }
      }),
    );
    const items = lists.flat();
    this.telemetry.track(event, { total: items.length, ...properties });
    return items;
  }
}

/** Docker engines have secrets only as part of a swarm. */
function emptyOutsideOfSwarm(error: unknown): [] {
  // Only this status means an empty list. Any other error goes on to `#gather`, which records it.
  if (error instanceof EngineError && error.statusCode === 503) return [];
  throw error;
}
