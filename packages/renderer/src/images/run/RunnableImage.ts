import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { NO_NAME } from '../ImageInfoUI.ts';

/** What a form that runs an image needs to know of one of its names. */
export interface RunnableImage {
  id: string;
  engineId: string;
  /** `<none>` for an image without one. */
  name: string;
  tag: string;
}

/** The image that the parts of a route stand for, once its engine lists it. */
export function findRunnableImage(
  images: readonly EngineImageInfo[],
  { imageID, engineId, base64RepoTag }: { imageID: string; engineId: string; base64RepoTag: string },
): RunnableImage | undefined {
  const image = images.find(image => image.Id === imageID && image.engineId === engineId);
  const repoTags = image?.RepoTags?.length ? image.RepoTags : [NO_NAME];
  const repoTag = image && repoTags.find(repoTag => btoa(repoTag) === base64RepoTag);
  if (!repoTag) return undefined;
  const [, name = NO_NAME, tag = ''] = /^(.+):(.*)$/.exec(repoTag) ?? [];
  return { id: imageID, engineId, name, tag };
}
