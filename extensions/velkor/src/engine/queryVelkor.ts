import { CancellationTokenSource, type RunResult } from '@velkor-desktop/api';
import { execVelkor } from './execVelkor.ts';

const TIME_LIMIT = 30_000;

/** Asks the engine's program what it should know at once. Fails when it doesn't answer: others wait for this to end. */
export async function queryVelkor(args: string[], provider?: string): Promise<RunResult> {
  const source = new CancellationTokenSource();
  const timer = setTimeout(() => source.cancel(), TIME_LIMIT);
  try {
    return await execVelkor(args, provider, { token: source.token });
  } finally {
    clearTimeout(timer);
  }
}
