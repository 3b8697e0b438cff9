import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { toFamiliarName } from '@velkor-desktop/core-api/images/toFamiliarName';
import { NO_NAME } from '../ImageInfoUI.ts';
import type { ImageParameters } from '../pull/ImageParameters.ts';

/** The image that has one of the names, of which the first that any image has counts. */
export function findImageByName(
  images: readonly EngineImageInfo[],
  names: readonly string[],
): ImageParameters | undefined {
  for (const name of names) {
    const wanted = toFamiliarName(name);
    for (const { Id: id, engineId, RepoTags, RepoDigests } of images) {
      const tag = RepoTags?.find(repoTag => toFamiliarName(repoTag) === wanted);
      if (tag) return { id, engineId, tag };
      // What is pulled by its digest may get no tag.
      if (RepoDigests?.some(digest => toFamiliarName(digest) === wanted)) {
        return { id, engineId, tag: RepoTags?.[0] ?? NO_NAME };
      }
    }
  }
  return undefined;
}
