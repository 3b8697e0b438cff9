import type { EngineOrigin } from './engine-info.ts';

/** The volumes of one engine. */
export interface VolumeListInfo extends EngineOrigin {
  Volumes: VolumeInfo[];
  Warnings?: string[] | null;
}

export interface VolumeInfo extends VolumeInspectInfo {
  /** The containers that have the volume mounted, running or not. */
  containersUsage: { id: string; names: string[] }[];
  UsageData: VolumeUsage;
}

export interface VolumeUsage {
  /** Bytes; -1 when unknown. */
  Size: number;
  RefCount: number;
}

export interface VolumeInspectInfo extends CreatedVolume, EngineOrigin {}

export interface CreatedVolume {
  Name: string;
  Driver: string;
  Mountpoint: string;
  /** A date text. */
  CreatedAt?: string;
  Labels?: Record<string, string> | null;
  Options?: Record<string, string> | null;
  Scope: string;
}

export interface VolumeCreateOptions {
  /** Chosen by the engine when not given. */
  Name?: string;
  Driver?: string;
  DriverOpts?: Record<string, string>;
  Labels?: Record<string, string>;
}
