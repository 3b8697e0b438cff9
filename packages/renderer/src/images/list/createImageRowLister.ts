import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import type { ViewInfo } from '@velkor-desktop/core-api/view';
import type { ImageInfoUI } from '../ImageInfoUI.ts';
import { type ImageUser, ImageUtils } from '../ImageUtils.ts';

const VIEWS = new Set(['icons/imagesList', 'icons/image', 'badges/imagesList', 'badges/image']);
const NO_CONTAINERS: readonly ImageUser[] = [];

const imageUtils = new ImageUtils();

/**
 * Lists a row for each name of an image, the newest first. The images of a manifest are only there as its children. What has
 * been found out of an image is kept, since a search lists the same images again with each letter.
 */
export function createImageRowLister(
  containers: readonly ImageUser[],
  context: ContextValues,
  views: readonly ViewInfo[],
): (images: readonly EngineImageInfo[]) => ImageInfoUI[] {
  const contributions = views.filter(({ viewId }) => VIEWS.has(viewId));
  // A copy, since it takes on each image's labels.
  const values = context.clone();
  const containersByImage = Map.groupBy(containers, ({ imageId }) => imageId);
  const known = new WeakMap<EngineImageInfo, readonly ImageInfoUI[]>();

  const getRows = (image: EngineImageInfo, images: readonly EngineImageInfo[]): readonly ImageInfoUI[] => {
    // What is inside a manifest depends on the other images.
    if (image.isManifest) {
      return imageUtils.getImagesInfoUI(image, containers, values, contributions, images);
    }
    const users = containersByImage.get(image.Id) ?? NO_CONTAINERS;
    const rows = known.get(image) ?? imageUtils.getImagesInfoUI(image, users, values, contributions);
    known.set(image, rows);
    // Copies, since the table notes on its rows which are selected.
    return rows.map(row => ({ ...row }));
  };

  return images => {
    const rows = images.flatMap(image => getRows(image, images));
    const members = new Set(rows.flatMap(({ children }) => children).map(identify));
    return rows
      .filter(row => members.size === 0 || !members.has(identify(row)))
      .toSorted((first, second) => second.createdAt - first.createdAt);
  };
}

function identify({ engineId, id }: ImageInfoUI): string {
  return `${engineId}:${id}`;
}
