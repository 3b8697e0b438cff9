import { type CancellationToken, CancellationTokenSource } from './events/CancellationTokenSource.ts';

/** Longer than a cold and busy machine needs for a short answer. */
export const ANSWER_TIME_LIMIT = 30_000;

/** The program was ended, since it said nothing. */
export class NoAnswerError extends Error {}

/**
 * Runs a program that should know the answer at once, and ends it when it says nothing: others wait for it. Not for work,
 * which may last.
 */
export async function askProgram<Answer>(
  run: (token: CancellationToken) => Promise<Answer>,
  timeLimit = ANSWER_TIME_LIMIT,
): Promise<Answer> {
  const source = new CancellationTokenSource();
  const timer = setTimeout(() => source.cancel(), timeLimit);
  try {
    return await run(source.token);
  } catch (error: unknown) {
    if (!source.token.isCancellationRequested) throw error;
    const program = error instanceof Error && 'command' in error ? String(error.command) : 'The program';
    throw new NoAnswerError(`${program} has not answered within ${timeLimit / 1000} seconds`, {
      cause: error,
    });
  } finally {
    clearTimeout(timer);
  }
}
