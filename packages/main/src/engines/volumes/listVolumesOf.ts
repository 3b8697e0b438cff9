/*
 * Joins three answers of one engine, its containers, its volumes and on request its disk usage,
 * into a list where each volume carries its containers, its size and the engine's origin. The
 * requests run side by side, and if one fails the whole call does.
 */
import type { VolumeListInfo } from '@velkor-desktop/core-api/volume-info';
import type { DiskUsage } from '../client/EngineClient.ts';
import type { AttachedProvider } from '../connections/EngineConnections.ts';
import { originOf } from '../connections/originOf.ts';

/** The volumes of one engine with the containers that have them mounted. Only with `fetchUsage` the engine measures them. */
export async function listVolumesOf(
  provider: AttachedProvider,
  fetchUsage: boolean,
): Promise<VolumeListInfo> {
  const { api } = provider;
  const origin = originOf(provider);
  const measure = async (): Promise<DiskUsage> => (fetchUsage ? api.measureDisk() : {});
  const [containers, { Volumes, Warnings }, usage] = await Promise.all([
    api.listContainers({ all: true }),
    api.listVolumes(),
    measure(),
  ]);
  const measured = usage.VolumeUsage?.Items ?? usage.Volumes ?? [];
  const sizes = new Map(measured.map(({ Name, UsageData }) => [Name, UsageData?.Size]));
  return {
    Volumes: (Volumes ?? []).map(volume => {
      // Stopped containers count too, as the list was asked for with `all: true`.
      const containersUsage = containers
        .filter(container => container.Mounts.some(mount => mount.Name === volume.Name))
        .map(container => ({ id: container.Id, names: container.Names }));
      // -1 means unknown: nothing was measured, or no size came for this name. A measured 0 stays
      // 0.
      const Size = sizes.get(volume.Name) ?? -1;
      return { ...volume, ...origin, containersUsage, UsageData: { Size, RefCount: containersUsage.length } };
    }),
    Warnings,
    ...origin,
  };
}
