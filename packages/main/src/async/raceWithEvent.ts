/** Settles as the work does, or fails with the error that `onEvent` gives as soon as the event comes. The work itself goes on. */
export async function raceWithEvent<Result>(
  work: Result | PromiseLike<Result>,
  event: (listener: () => void) => { dispose(): unknown },
  onEvent: () => Error,
): Promise<Result> {
  const { promise: failure, reject } = Promise.withResolvers<never>();
  const subscription = event(() => reject(onEvent()));
  try {
    return await Promise.race([work, failure]);
  } finally {
    subscription.dispose();
  }
}
