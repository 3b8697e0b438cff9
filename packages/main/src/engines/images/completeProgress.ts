import type { ImagePullProgress } from '@velkor-desktop/core-api/image-progress';
import { readProgress } from './readProgress.ts';

/** Waits until the engine has done what it reports on, and fails with what it reports as failure. */
export async function completeProgress<Progress extends ImagePullProgress>(
  stream: NodeJS.ReadableStream,
  onProgress?: (progress: Progress) => void,
): Promise<void> {
  for await (const progress of readProgress<Progress>(stream)) onProgress?.(progress);
}
