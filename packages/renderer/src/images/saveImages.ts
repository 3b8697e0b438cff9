import { router } from '../navigation/Router.ts';
import type { ImageInfoUI } from './ImageInfoUI.ts';
import { saveImagesInfo } from './saveImagesInfo.ts';

/** Opens the page that saves these images. */
export function saveImages(images: readonly ImageInfoUI[]): void {
  saveImagesInfo.set([...images]);
  router.goto('/images/save');
}
