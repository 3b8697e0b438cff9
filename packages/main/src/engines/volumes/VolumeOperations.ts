import type { VolumeListInfo } from '@velkor-desktop/core-api/volume-info';
import type Dockerode from 'dockerode';
import type { UsageTracker } from '../../telemetry/UsageTracker.ts';
import { EngineError } from '../client/EngineError.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import type { EngineLists } from '../connections/EngineLists.ts';
import { trackOperation } from '../trackOperation.ts';
import { listVolumesOf } from './listVolumesOf.ts';

/** The first Velkor engine that keeps named volumes unless it is asked for all. */
const FILTERING_VELKOR_VERSION = 6;

/** What can be done with volumes. */
export class VolumeOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly lists: EngineLists,
    private readonly telemetry: UsageTracker,
  ) {}

  /** One record for each engine. With `fetchUsage` an engine measures them, which can take minutes. */
  listVolumes(fetchUsage = false): Promise<VolumeListInfo[]> {
    return this.lists.gather(
      'listVolumes',
      async provider => [await listVolumesOf(provider, fetchUsage)],
      !fetchUsage,
    );
  }

  async volumeExist(name: string, engineId: string): Promise<boolean> {
    const volumes = (await this.listVolumes()).flatMap(list => list.Volumes);
    return volumes.some(volume => volume.Name === name && volume.engineId === engineId);
  }

  /** Removes the volumes that no container uses. */
  pruneVolumes(engineId: string): Promise<Dockerode.PruneVolumesInfo> {
    return trackOperation(this.telemetry, 'pruneVolumes', async () => {
      const provider = this.connections.getMatchingProvider(engineId);
      if (await removesAllByItself(provider)) return provider.api.pruneVolumes();
      try {
        return await provider.api.pruneVolumes({ filters: { all: ['true'] } });
      } catch (error: unknown) {
        // Older Docker engines don't know the filter, and remove the same without it.
        const isUnknown =
          error instanceof EngineError && error.statusCode === 400 && /filter/i.test(error.message);
        if (!isUnknown) throw error;
        return provider.api.pruneVolumes();
      }
    });
  }
}

async function removesAllByItself({ api, libvelkorApi }: AttachedProvider): Promise<boolean> {
  if (!libvelkorApi) return false;
  const { Version } = await api.version();
  return Number.parseInt(Version, 10) < FILTERING_VELKOR_VERSION;
}
