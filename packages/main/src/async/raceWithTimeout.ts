/** Waits for an operation no longer than the given time. The operation itself goes on. */
export async function raceWithTimeout<T>(
  operation: Promise<T>,
  milliseconds: number,
  name = 'Operation',
): Promise<T> {
  const { promise: timeout, reject } = Promise.withResolvers<never>();
  const timer = setTimeout(
    () => reject(new Error(`${name} timed out after ${milliseconds}ms`)),
    milliseconds,
  );
  try {
    return await Promise.race([operation, timeout]);
  } finally {
    clearTimeout(timer);
  }
}
