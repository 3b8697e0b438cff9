import type { RunResult } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import { execVelkor } from './execVelkor.ts';

/** Asks the engine's program what it should know at once. Fails when it doesn't answer. */
export function queryVelkor(args: string[], provider?: string): Promise<RunResult> {
  return askProgram(token => execVelkor(args, provider, { token }));
}
