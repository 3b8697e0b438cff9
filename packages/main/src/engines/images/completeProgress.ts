import type { ImagePullProgress } from '@velkor-desktop/core-api/image-progress';
import { explainLostConnection } from '../client/explainLostConnection.ts';
import { readJsonValues } from '../client/readJsonValues.ts';

/** Waits until the engine has done what it reports on, and fails with what it reports as failure. */
export async function completeProgress<Progress extends ImagePullProgress>(
  stream: NodeJS.ReadableStream,
  onProgress?: (progress: Progress) => void,
): Promise<void> {
  try {
    for await (const progress of readJsonValues<Progress>(stream)) {
      // Newer engines may say it in the details alone.
      if (progress.errorDetail) progress.error ||= progress.errorDetail.message;
      onProgress?.(progress);
      if (progress.error) throw new Error(progress.error);
    }
  } catch (error: unknown) {
    throw explainLostConnection(error);
  }
}
