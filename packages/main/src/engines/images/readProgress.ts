import type { ImagePullProgress } from '@velkor-desktop/core-api/image-progress';
import { explainLostConnection } from '../client/explainLostConnection.ts';
import { readJsonValues } from '../client/readJsonValues.ts';

/** What an engine reports on something that it does. Fails after a report of failure. */
export async function* readProgress<Progress extends ImagePullProgress>(
  stream: NodeJS.ReadableStream,
): AsyncGenerator<Progress> {
  try {
    for await (const progress of readJsonValues<Progress>(stream)) {
      // Newer engines may say it in the details alone.
      if (progress.errorDetail) progress.error ||= progress.errorDetail.message;
      // Where it comes from another part of the engine, that way is told first.
      if (progress.error) progress.error = progress.error.replace(/^(rpc error: code = \w+ desc = )+/, '');
      yield progress;
      if (progress.error) throw new Error(progress.error);
    }
  } catch (error: unknown) {
    throw explainLostConnection(error);
  }
}
