/*
 * Asks engines for their processors, memory and, where the Velkor API is there, disk use, and puts
 * each answer together with the origin of its provider. The listing runs the single query for
 * several engines at once, under a time limit, and leaves out those that fail.
 */
import type { ContainerEngineInfo, ListInfosOptions } from '@velkor-desktop/api';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import type { ListingTimeLimit } from '../connections/ListingTimeLimit.ts';
import { typedOriginOf } from '../connections/originOf.ts';

/** Tells what engines run on. */
export class EngineInformation {
  constructor(
    private readonly connections: EngineConnections,
    private readonly timeLimit: ListingTimeLimit,
  ) {}

  async info(engineId: string): Promise<ContainerEngineInfo> {
    const provider = this.connections.getMatchingProvider(engineId, 'container');
    const origin = typedOriginOf(provider);
    // Without the Velkor API only the totals are known, so the fields for use and disk are absent,
    // not zero.
    if (!provider.libvelkorApi) {
      const { NCPU: cpus, MemTotal: memory } = await provider.api.info();
      return { ...origin, cpus, memory };
    }
    const { host, store } = await provider.libvelkorApi.velkorInfo();
    // A missing memAvailable becomes -1, and then memFree takes its place: of 8 in total with 3
    // free, 5 are used.
    const { memAvailable = -1, memFree, memTotal: memory } = host;
    return {
      ...origin,
      cpus: host.cpus,
      cpuIdle: host.cpuUtilization.idlePercent,
      memory,
      memoryUsed: memory - (memAvailable < 0 ? memFree : memAvailable),
      diskSize: store.graphRootAllocated,
      diskUsed: store.graphRootUsed,
    };
  }

  /** One engine that fails keeps nobody from hearing of the others. */
  async listInfos({ provider: connection }: ListInfosOptions = {}): Promise<ContainerEngineInfo[]> {
    const providers = connection
      ? [this.connections.getMatchingContainerProvider(connection)]
      : this.connections.attached;
    const infos = await Promise.all(
      providers.map(async provider => {
        // Caught for each engine, since one rejection would make Promise.all reject as a whole.
        // The empty array vanishes in flat().
        try {
          return [await this.timeLimit.apply(provider, 'info', this.info(provider.id))];
        } catch (error: unknown) {
          console.error('error getting info for engine', provider.name, error);
          return [];
        }
      }),
    );
    return infos.flat();
  }
}
