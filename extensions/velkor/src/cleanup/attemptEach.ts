import type { Logger } from '@velkor-desktop/api';

/** Does the same with each of them. The log tells of what fails, and the others still have their turn. */
export async function attemptEach(
  names: Iterable<string>,
  problem: string,
  logger: Logger,
  work: (name: string) => Promise<unknown>,
): Promise<void> {
  for (const name of names) {
    try {
      await work(name);
    } catch (error: unknown) {
      logger.error(`${problem} ${name}`, error);
    }
  }
}
