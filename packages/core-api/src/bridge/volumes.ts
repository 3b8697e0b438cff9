import type * as Dockerode from 'dockerode';
import type { ContainerConnectionRef } from '../engine-info.ts';
import type {
  CreatedVolume,
  VolumeCreateOptions,
  VolumeInspectInfo,
  VolumeListInfo,
} from '../volume-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Volume = [engineId: string, name: string];

export const volumes = area('container-provider-registry', {
  /** Without `fetchUsage` the sizes are unknown, but the answer is quick. */
  listVolumes: request<[fetchUsage?: boolean], VolumeListInfo[], [fetchUsage: boolean]>({
    wire: (fetchUsage = true) => [fetchUsage],
  }),
  /** Without a connection the first running engine gets the volume. */
  createVolume: request<
    [connection: ContainerConnectionRef | undefined, options: VolumeCreateOptions],
    CreatedVolume
  >(),
  removeVolume: request<Volume, void>(),
  getVolumeInspect: request<Volume, VolumeInspectInfo>(),
  pruneVolumes: request<[engineId: string], Dockerode.PruneVolumesInfo>(),
});
