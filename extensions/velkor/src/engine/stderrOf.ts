import { outputOf } from './outputOf.ts';

/** What the program that failed has written to its standard error; nothing when the error isn't about a program. */
export function stderrOf(error: unknown): string | undefined {
  return outputOf(error, 'stderr');
}
