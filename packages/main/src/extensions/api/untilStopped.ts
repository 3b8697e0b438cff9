import type { AnalyzedExtension } from '../AnalyzedExtension.ts';

/** Fails when the extension stops before the work has ended: nobody else could end what waits for it. */
export async function untilStopped<Result>(
  extension: AnalyzedExtension,
  work: () => Result | PromiseLike<Result>,
): Promise<Result> {
  const { promise: stop, reject } = Promise.withResolvers<never>();
  const { subscriptions, manifest } = extension;
  const registration = extension.own({
    dispose: () => reject(new Error(`The extension ${manifest.displayName} has stopped`)),
  });
  try {
    return await Promise.race([work(), stop]);
  } finally {
    const index = subscriptions.indexOf(registration);
    if (index >= 0) subscriptions.splice(index, 1);
  }
}
