import type * as Dockerode from 'dockerode';
import type { Sparse, TypedEngineOrigin } from './engine-info.ts';
import type { ManifestEntry } from './manifest-info.ts';

/** An image, or a manifest list, as its engine lists it. */
export interface EngineImageInfo extends TypedEngineOrigin {
  Id: string;
  Digest: string;
  RepoTags?: string[] | null;
  RepoDigests?: string[] | null;
  /** Seconds since the Unix epoch. */
  Created: number;
  Size: number;
  VirtualSize?: number;
  Labels?: Record<string, string> | null;
  History?: string[] | null;
  Arch?: string;
  isManifest: boolean;
  manifests?: ManifestEntry[];
}

export interface ImageInspectInfo extends Omit<Dockerode.ImageInspectInfo, 'Config'>, TypedEngineOrigin {
  Config: Sparse<Dockerode.ImageInspectInfo['Config']>;
}

export interface ImageHistoryEntry {
  Id: string;
  /** Seconds since the Unix epoch. */
  Created: number;
  CreatedBy?: string;
  Tags?: string[] | null;
  Size: number;
  Comment?: string;
}

/** The local image that a name stands for. */
export interface ResolvedImage {
  Id: string;
  engineId: string;
  repoTag?: string;
}
