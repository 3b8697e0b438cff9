import type { ImageInfoUI } from './ImageInfoUI.ts';
import { ImageUtils } from './ImageUtils.ts';
import { runOnImages } from './imageActionStatuses.ts';

const imageUtils = new ImageUtils();

/** Fetches what registries have newer. Answers with the failure, if there was one. */
export function updateImages(images: readonly ImageInfoUI[]): Promise<Error | undefined> {
  return runOnImages(images, 'UPDATING', async () => {
    for (const { updated, imageRef, message } of await imageUtils.updateImages(images)) {
      if (!updated) console.log(`${imageRef}: ${message}`);
    }
  });
}
