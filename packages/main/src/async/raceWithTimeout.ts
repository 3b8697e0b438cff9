/** In so many pieces a time limit passes. */
const PIECES = 20;

/**
 * Waits for an operation no longer than the given time. The operation itself goes on.
 *
 * Extensions can block this process, which then hears no answer. However long that takes, it counts as one piece of the
 * time; and answers that are there when the time is over are read before it is judged.
 *
 * @param operation can be started here; the time begins anew whenever it says that it goes on
 */
export async function raceWithTimeout<T>(
  operation: Promise<T> | ((goOn: () => void) => Promise<T>),
  milliseconds: number,
  name = 'Operation',
): Promise<T> {
  const { promise: timeout, reject } = Promise.withResolvers<never>();
  let passed = 0;
  const judge = (): void => {
    if (passed >= PIECES) reject(new Error(`${name} timed out after ${milliseconds}ms`));
  };
  const goOn = (): void => {
    passed = 0;
  };
  const timer = setInterval(() => {
    passed++;
    if (passed === PIECES) setImmediate(judge);
  }, milliseconds / PIECES);
  try {
    return await Promise.race([typeof operation === 'function' ? operation(goOn) : operation, timeout]);
  } finally {
    clearInterval(timer);
  }
}
