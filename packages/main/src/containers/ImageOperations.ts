/*
 * Inspects, checks and prunes images on the engine that an id names. Inspecting and pruning look
 * up the engine inside `trackOperation`, so a failed lookup is recorded like a failed request and
 * then reaches the caller. `imageExist` builds on the inspection and is therefore recorded as one.
 */
import type { ImageInspectInfo } from '@velkor-desktop/core-api/image-info';
import type { UsageTracker } from '../telemetry/UsageTracker.ts';
import type { EngineConnections } from './EngineConnections.ts';
import { typedOriginOf } from './originOf.ts';
import { trackOperation } from './trackOperation.ts';

/** What can be done with images. */
export class ImageOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  getImageInspect(engineId: string, imageId: string): Promise<ImageInspectInfo> {
    return trackOperation(this.telemetry, 'imageInspect', async () => {
      const provider = this.connections.getMatchingProvider(engineId, 'container');
      // The origin is spread last, so its fields win over fields of the same name in the engine's
      // answer.
      return { ...(await provider.api.getImage(imageId).inspect()), ...typedOriginOf(provider) };
    });
  }

  async imageExist(imageId: string, engineId: string, tag: string): Promise<boolean> {
    try {
      return (await this.getImageInspect(engineId, imageId)).RepoTags.includes(tag);
    } catch {
      // Every failure counts as absence: false can also mean that the engine wasn't found or
      // didn't answer.
      return false;
    }
  }

  /** Removes the images that no container uses; with `all` false only those without a tag. */
  pruneImages(engineId: string, all: boolean): Promise<void> {
    return trackOperation(this.telemetry, 'pruneImages', async () => {
      const { api, libvelkorApi } = this.connections.getMatchingProvider(engineId);
      // The filter states the opposite of `all`: with `all` false it is `{ dangling: { true: true
      // } }`, with `all` true `{ dangling: { false: true } }`.
      if (libvelkorApi) await libvelkorApi.pruneAllImages(all);
      else await api.pruneImages({ filters: { dangling: { [String(!all)]: true } } });
    });
  }
}
