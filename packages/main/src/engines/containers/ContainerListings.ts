/*
 * Asks the engines through EngineLists.gather and marks each container with the origin of its
 * provider. listContainers builds the full ContainerInfo, from libvelkorApi where the provider has
 * it and otherwise from Docker's API. listSimpleContainers spreads Docker's own entries instead,
 * and the lookups by label and by id search its result in memory.
 */
import type { ContainerListOptions } from '@velkor-desktop/core-api/bridge/dockerDesktopPage';
import type { ContainerInfo, SimpleContainerInfo } from '@velkor-desktop/core-api/container-info';
import type { Host } from '../../host/Host.ts';
import { EngineError } from '../client/EngineError.ts';
import type { AttachedProvider } from '../connections/EngineConnections.ts';
import type { EngineLists } from '../connections/EngineLists.ts';
import { typedOriginOf } from '../connections/originOf.ts';
import { fromDockerContainer, fromVelkorContainer } from './toContainerInfo.ts';

/** Lists the containers of all engines. */
export class ContainerListings {
  constructor(
    private readonly lists: EngineLists,
    private readonly host: Host,
  ) {}

  listContainers(): Promise<ContainerInfo[]> {
    return this.lists.gather('listContainers', async provider => {
      const { api, libvelkorApi } = provider;
      const origin = typedOriginOf(provider);
      if (!libvelkorApi) {
        const containers = await api.listContainers({ all: true });
        // Taken once for the whole answer, so that an engine's containers are all converted
        // against the same moment.
        const now = this.host.now();
        return containers.map(container => fromDockerContainer(container, origin, now));
      }
      const [containers, pods] = await Promise.all([
        libvelkorApi.listVelkorContainers({ all: true }),
        libvelkorApi.listPods(),
      ]);
      // A Map keeps the last entry of a key, so the reversed order lets the pod that is listed
      // first win: if pods A and B both name c1, B is set first and A replaces it.
      const podsByContainer = new Map(
        pods.toReversed().flatMap(({ Id: id, Name: name, Status: status, Containers }) => {
          const pod = { id, name, status, engineId: provider.id };
          return Containers.map(container => [container.Id, pod] as const);
        }),
      );
      return containers.map(container =>
        fromVelkorContainer(container, origin, podsByContainer.get(container.Id)),
      );
    });
  }

  /** Fails when all engines that can be reached refuse the filter: it would look as if nothing matched it. */
  async listSimpleContainers(
    abortController?: AbortController,
    options: ContainerListOptions = { all: true },
  ): Promise<SimpleContainerInfo[]> {
    const refusals: EngineError[] = [];
    // Also set by an engine that finds nothing, so one empty answer is enough to hold back the
    // refusals of others.
    let hasAnswer = false;
    const list = async (provider: AttachedProvider): Promise<SimpleContainerInfo[]> => {
      try {
        const containers = await provider.api.listContainers({
          ...options,
          abortSignal: abortController?.signal,
        });
        hasAnswer = true;
        return containers.map(container => ({ ...container, ...typedOriginOf(provider) }));
      } catch (error: unknown) {
        if (error instanceof EngineError) refusals.push(error);
        throw error;
      }
    };
    const containers = await this.lists.gather('listSimpleContainers', list, 'limited');
    if (options.filters && !hasAnswer && refusals[0]) throw refusals[0];
    // With limit 2, engines that give Created 50, 20 and 40, 10 yield four entries, of which 50
    // and 40 stay. With 0 or no limit the gathered order is kept.
    const { limit = 0 } = options;
    // Each engine has given as many.
    return limit > 0
      ? containers.sort((one, other) => other.Created - one.Created).slice(0, limit)
      : containers;
  }

  async listSimpleContainersByLabel(
    label: string,
    value: string,
    abortController?: AbortController,
  ): Promise<SimpleContainerInfo[]> {
    const containers = await this.listSimpleContainers(abortController);
    return containers.filter(container => container.Labels[label] === value);
  }

  /**
   * Wants the full id: a shortened one or a name matches nothing.
   */
  async containerExist(id: string): Promise<boolean> {
    return (await this.listSimpleContainers()).some(container => container.Id === id);
  }
}
