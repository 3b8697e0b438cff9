import type { ContainerConnectionRef } from './engine-info.ts';

/** A list of images that go by one name, one for each platform. */
export interface ManifestInspectInfo {
  mediaType?: string;
  schemaVersion?: number;
  manifests: ManifestEntry[];
}

export interface ManifestEntry {
  digest: string;
  mediaType: string;
  platform: ManifestPlatform;
  size: number;
  urls?: string[];
}

export interface ManifestPlatform {
  architecture: string;
  os: string;
  variant?: string;
}

export interface ManifestCreateOptions {
  name: string;
  /** References of the images. */
  images: string[];
  /** The first Velkor engine when not given. */
  provider?: ContainerConnectionRef;
}

export interface ManifestPushOptions {
  name: string;
  destination: string;
  /** The first engine that can do it when not given. */
  provider?: ContainerConnectionRef;
}
