/*
 * Lists, inspects, creates, removes and prunes the volumes of connected engines. Listing gathers
 * one record from each through `EngineLists`; the other operations go to one engine, found by its
 * id, by a connection or, without one, as the first that runs. They run inside `trackOperation`,
 * so that failing to find the engine is recorded like a refusal by it. Both ways to remove a
 * volume are recorded under the same name.
 */
import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import type {
  CreatedVolume,
  VolumeCreateOptions,
  VolumeInspectInfo,
  VolumeListInfo,
} from '@velkor-desktop/core-api/volume-info';
import type Dockerode from 'dockerode';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import { isVersionBelow } from '../client/isVersionBelow.ts';
import type { Patience } from '../connections/EngineAnswers.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import type { EngineLists } from '../connections/EngineLists.ts';
import { originOf } from '../connections/originOf.ts';
import { trackOperation } from '../trackOperation.ts';
import { listVolumesOf } from './listVolumesOf.ts';

/** What can be done with volumes. */
export class VolumeOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly lists: EngineLists,
    private readonly telemetry: UsageTracker,
  ) {}

  /** One record for each engine. With `fetchUsage` an engine measures them, which can take minutes. */
  listVolumes(
    fetchUsage = false,
    patience: Patience = fetchUsage ? 'unlimited' : 'brief',
  ): Promise<VolumeListInfo[]> {
    // `gather` joins the arrays of the engines, so the single record of each is wrapped in one.
    return this.lists.gather(
      'listVolumes',
      async provider => [await listVolumesOf(provider, fetchUsage)],
      patience,
    );
  }

  async volumeExist(name: string, engineId: string): Promise<boolean> {
    // Usage isn't needed to compare names, so it isn't measured. Different engines can have
    // volumes of the same name, hence the check of both.
    const volumes = (await this.listVolumes(false, 'limited')).flatMap(list => list.Volumes);
    return volumes.some(volume => volume.Name === name && volume.engineId === engineId);
  }

  getVolumeInspect(engineId: string, name: string): Promise<VolumeInspectInfo> {
    return trackOperation(this.telemetry, 'volumeInspect', async () => {
      const provider = this.connections.getMatchingProvider(engineId, 'container');
      // The origin comes last, so that its fields win over any of the same name from the engine.
      return { ...(await provider.api.getVolume(name).inspect()), ...originOf(provider) };
    });
  }

  /** Without a connection the first running engine gets the volume. */
  createVolume(
    connection: ContainerConnectionRef | undefined,
    options: VolumeCreateOptions,
  ): Promise<CreatedVolume> {
    return trackOperation(this.telemetry, 'createVolume', async () => {
      const volume = await this.#findEngine(connection).createVolume(options);
      // Creation gives only a handle; a second request reads the details, such as a name that the
      // engine made up.
      return volume.inspect();
    });
  }

  /** Without a connection the first running engine loses the volume. */
  deleteVolume(name: string, { provider }: { provider?: ContainerConnectionRef } = {}): Promise<void> {
    return trackOperation(this.telemetry, 'removeVolume', async () => {
      await this.#findEngine(provider).getVolume(name).remove();
    });
  }

  removeVolume(engineId: string, name: string): Promise<void> {
    return trackOperation(this.telemetry, 'removeVolume', async () => {
      await this.connections.getMatchingEngine(engineId).getVolume(name).remove();
    });
  }

  /** Removes the volumes that no container uses. */
  pruneVolumes(engineId: string): Promise<Dockerode.PruneVolumesInfo> {
    return trackOperation(this.telemetry, 'pruneVolumes', async () => {
      const provider = this.connections.getMatchingProvider(engineId);
      // Without the filter, older engines remove named volumes as well, so the result is the same
      // for both.
      const filters = (await keepsNamedVolumes(provider)) ? { all: ['true'] } : undefined;
      return provider.api.pruneVolumes({ filters });
    });
  }

  #findEngine(connection: ContainerConnectionRef | undefined): EngineClient {
    return connection
      ? this.connections.getMatchingEngineFromConnection(connection)
      : this.connections.getFirstRunningConnection()[1];
  }
}

/** Newer engines do so unless they are asked for all; older ones don't know that they can be asked. */
async function keepsNamedVolumes({ api, libvelkorApi }: AttachedProvider): Promise<boolean> {
  // The two kinds go by different numbers: `5.4.0-dev` is below 6.0.0 for a Velkor engine, API
  // version `1.41` below 1.42.0 for a Docker one. Neither is then sent the filter.
  const { Version, ApiVersion } = await api.version();
  return libvelkorApi ? !isVersionBelow(Version, '6.0.0') : !isVersionBelow(ApiVersion, '1.42.0');
}
