import type { EngineReport } from '../engine-info.ts';
import type { ManifestCreateOptions, ManifestInspectInfo, ManifestPushOptions } from '../manifest-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Manifest = [engineId: string, nameOrId: string];

export const manifests = area('container-provider-registry', {
  createManifest: request<[options: ManifestCreateOptions], { engineId: string; Id: string }>(),
  inspectManifest: request<Manifest, ManifestInspectInfo>(),
  /** Pushes the images of the manifest too. */
  pushManifest: request<[options: ManifestPushOptions], EngineReport>(),
  removeManifest: request<Manifest, EngineReport>(),
});
