import type { RegisteredProvider } from './RegisteredProvider.ts';

/** Fails when the provider goes before the work has ended: its extension has stopped, and nobody else could end it. */
export async function untilDisposed<Result>(
  { name, onDidDispose }: Pick<RegisteredProvider, 'name' | 'onDidDispose'>,
  work: Promise<Result> | undefined,
): Promise<Result | undefined> {
  const { promise: disposal, reject } = Promise.withResolvers<never>();
  const subscription = onDidDispose(() => reject(new Error(`${name} is no longer there`)));
  try {
    return await Promise.race([work, disposal]);
  } finally {
    subscription.dispose();
  }
}
