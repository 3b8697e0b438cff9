import type { EngineOrigin } from '@velkor-desktop/core-api/engine-info';
import type { VolumeInfo } from '@velkor-desktop/core-api/volume-info';
import type { ActionTraces } from '../stores/ActionTraces.ts';

/** An engine's volume as every screen shows it. */
export interface VolumeInfoUI extends EngineOrigin, ActionTraces {
  name: string;
  shortName: string;
  mountPoint: string;
  scope: string;
  driver: string;
  created?: string;
  /** As it was when the record was made. */
  age: string;
  /** Bytes; -1 when unknown. */
  size: number;
  humanSize: string;
  selected?: boolean;
  /** Whether a container uses it, or what an action is about to make of the volume. */
  status: string;
  containersUsage: VolumeInfo['containersUsage'];
  labels: Record<string, string>;
  options?: Record<string, string>;
}
