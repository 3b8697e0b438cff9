import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';

/** An image of a Docker engine with one name. */
export function sampleImage(fields: Partial<EngineImageInfo> = {}): EngineImageInfo {
  return {
    Id: 'sha256:123',
    Digest: 'sha256:123',
    RepoTags: ['web:1'],
    Created: 1,
    Size: 1,
    isManifest: false,
    engineId: 'docker.a',
    engineName: 'Docker',
    engineType: 'docker',
    ...fields,
  };
}
