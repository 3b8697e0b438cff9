import type { ContainerConnectionRef, EngineReport } from '../engine-info.ts';
import type { ManifestCreateOptions, ManifestInspectInfo, ManifestPushOptions } from '../manifest-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Manifest = [engineId: string, nameOrId: string];

export const manifests = area('container-provider-registry', {
  /** Whether an engine can join the images for several platforms under one name. */
  canCreateManifest: request<[provider: ContainerConnectionRef], boolean>(),
  createManifest: request<[options: ManifestCreateOptions], { engineId: string; Id: string }>(),
  inspectManifest: request<Manifest, ManifestInspectInfo>(),
  /** Pushes the images of the manifest too. */
  pushManifest: request<[options: ManifestPushOptions], EngineReport>(),
  removeManifest: request<Manifest, EngineReport>(),
});
