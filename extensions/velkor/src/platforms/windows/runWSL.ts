import { process, type RunOptions } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import { normalizeWSLOutput } from '../../engine/normalizeWSLOutput.ts';

/** Runs WSL's program, and answers what it prints. Fails with a `RunError`. */
export function runWSL(...args: string[]): Promise<string> {
  return run(args);
}

/** For what WSL should know at once. Fails when it doesn't answer. */
export function askWSL(...args: string[]): Promise<string> {
  return askProgram(token => run(args, { token }));
}

async function run(args: string[], options?: RunOptions): Promise<string> {
  const { stdout } = await process.exec('wsl', args, { ...options, env: { WSL_UTF8: '1' } });
  return normalizeWSLOutput(stdout);
}
