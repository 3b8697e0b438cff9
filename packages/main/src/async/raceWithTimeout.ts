/** In so many pieces a time limit passes. */
const PIECES = 20;

/**
 * Waits for an operation no longer than the given time. The operation itself goes on.
 *
 * Extensions can block this process, which then hears no answer. However long that takes, it counts as one piece of the
 * time; and answers that are there when the time is over are read before it is judged.
 */
export async function raceWithTimeout<T>(
  operation: Promise<T>,
  milliseconds: number,
  name = 'Operation',
): Promise<T> {
  const { promise: timeout, reject } = Promise.withResolvers<never>();
  const fail = () => reject(new Error(`${name} timed out after ${milliseconds}ms`));
  let passed = 0;
  const timer = setInterval(() => {
    passed++;
    if (passed === PIECES) setImmediate(fail);
  }, milliseconds / PIECES);
  try {
    return await Promise.race([operation, timeout]);
  } finally {
    clearInterval(timer);
  }
}
