import type { ImageInfoUI } from './ImageInfoUI.ts';
import { ImageUtils } from './ImageUtils.ts';
import { runOnImages } from './imageActionStatuses.ts';

const imageUtils = new ImageUtils();

/** Answers with the failure, if there was one. */
export function deleteImage(image: ImageInfoUI): Promise<Error | undefined> {
  return runOnImages([image], 'DELETING', () => imageUtils.deleteImage(image));
}

/**
 * Each engine deletes its images one after another: if two names of an image went at the same time, it could stay behind
 * without a name. Answers with the failures.
 */
export async function deleteImages(images: readonly ImageInfoUI[]): Promise<Error[]> {
  const failures: Error[] = [];
  const deleteInTurn = async (ofEngine: readonly ImageInfoUI[]): Promise<void> => {
    for (const image of ofEngine) {
      try {
        await imageUtils.deleteImage(image);
      } catch (error: unknown) {
        failures.push(error instanceof Error ? error : new Error(String(error)));
      }
    }
  };
  const byEngine = Map.groupBy(images, ({ engineId }) => engineId);
  await Promise.all(
    [...byEngine.values()].map(ofEngine => runOnImages(ofEngine, 'DELETING', () => deleteInTurn(ofEngine))),
  );
  return failures;
}
