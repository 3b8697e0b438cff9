import { explainLostConnection } from '../client/explainLostConnection.ts';
import { readJsonValues } from '../client/readJsonValues.ts';

/** Waits until the engine has done what it reports on, and fails with what it reports as failure. */
export async function completeProgress<Progress extends { error?: string }>(
  stream: NodeJS.ReadableStream,
  onProgress?: (progress: Progress) => void,
): Promise<void> {
  try {
    for await (const progress of readJsonValues<Progress>(stream)) {
      onProgress?.(progress);
      if (progress.error) throw new Error(progress.error);
    }
  } catch (error: unknown) {
    throw explainLostConnection(error);
  }
}
