/*
 * Turns an engine's raw volume record into the flat one that the screens use, with defaults for
 * labels and options that are null. `toVolumeInfoUI` takes the derived texts from the other
 * methods. The class holds no state.
 */
import type { VolumeInfo } from '@velkor-desktop/core-api/volume-info';
import { humanizeAge } from '@velkor-desktop/ui';
import { filesize } from 'filesize';
import type { VolumeInfoUI } from './VolumeInfoUI.ts';

const UNKNOWN_SIZE = -1;
/** What an engine calls a volume that nobody named. */
const GENERATED_NAME = /^[0-9a-f]{64}$/;

/** What the screens make of the engines' volumes. */
export class VolumeUtils {
  toVolumeInfoUI(volume: VolumeInfo): VolumeInfoUI {
    return {
      name: volume.Name,
      shortName: this.getShortName(volume),
      mountPoint: volume.Mountpoint,
      scope: volume.Scope,
      driver: this.getDriver(volume),
      created: volume.CreatedAt,
      age: this.humanizeAge(volume.CreatedAt),
      size: volume.UsageData?.Size ?? UNKNOWN_SIZE,
      humanSize: this.getSize(volume),
      engineId: volume.engineId,
      engineName: volume.engineName,
      status: volume.UsageData?.RefCount > 0 ? 'USED' : 'UNUSED',
      containersUsage: volume.containersUsage,
      labels: volume.Labels ?? {},
      options: volume.Options ?? undefined,
    };
  }

  getShortName({ Name }: VolumeInfo): string {
    // Cuts 64 hex digits to 12 and leaves other names whole. `listPrunedVolumes` relies on this: a
    // name that differs from its short form counts as unnamed.
    return GENERATED_NAME.test(Name) ? Name.slice(0, 12) : Name;
  }

  humanizeAge(created?: string): string {
    return humanizeAge(created);
  }

  getSize({ UsageData }: VolumeInfo): string {
    const size = UsageData?.Size ?? 0;
    // -1 must not appear as a number of bytes. A measured 2,000,000 gives `2 MB`, an empty volume
    // `0 B`.
    return size === UNKNOWN_SIZE ? 'N/A' : filesize(size, { round: 0 });
  }

  getDriver({ Driver }: VolumeInfo): string {
    return Driver;
  }
}
