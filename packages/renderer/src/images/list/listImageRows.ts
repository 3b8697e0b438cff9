import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import type { ViewInfo } from '@velkor-desktop/core-api/view';
import type { ImageInfoUI } from '../ImageInfoUI.ts';
import { type ImageUser, ImageUtils } from '../ImageUtils.ts';

const VIEWS = new Set(['icons/imagesList', 'icons/image', 'badges/imagesList', 'badges/image']);
const NO_CONTAINERS: readonly ImageUser[] = [];

const imageUtils = new ImageUtils();

/** A row for each name of an image, the newest first. The images of a manifest are only there as its children. */
export function listImageRows(
  images: readonly EngineImageInfo[],
  containers: readonly ImageUser[],
  context: ContextValues,
  views: readonly ViewInfo[],
): ImageInfoUI[] {
  const contributions = views.filter(({ viewId }) => VIEWS.has(viewId));
  // A copy, since it takes on each image's labels.
  const values = context.clone();
  const containersByImage = Map.groupBy(containers, ({ imageId }) => imageId);
  const rows = images.flatMap(image =>
    imageUtils.getImagesInfoUI(
      image,
      image.isManifest ? containers : (containersByImage.get(image.Id) ?? NO_CONTAINERS),
      values,
      contributions,
      images,
    ),
  );
  const identify = ({ engineId, id }: ImageInfoUI): string => `${engineId}:${id}`;
  const members = new Set(rows.flatMap(({ children }) => children).map(identify));
  return rows
    .filter(row => !members.has(identify(row)))
    .toSorted((first, second) => second.createdAt - first.createdAt);
}
