import { readJsonValues } from './readJsonValues.ts';

/** Waits until the engine has done what it reports on, and fails with what it reports as failure. */
export async function completeProgress(stream: NodeJS.ReadableStream): Promise<void> {
  for await (const { error } of readJsonValues<{ error?: string }>(stream)) {
    if (error) throw new Error(error);
  }
}
