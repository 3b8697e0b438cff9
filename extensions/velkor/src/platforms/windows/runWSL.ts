import { process } from '@velkor-desktop/api';
import { normalizeWSLOutput } from '../../engine/normalizeWSLOutput.ts';

/** Runs WSL's program, and answers what it prints. Fails with a `RunError`. */
export async function runWSL(...args: string[]): Promise<string> {
  const { stdout } = await process.exec('wsl', args, { env: { WSL_UTF8: '1' } });
  return normalizeWSLOutput(stdout);
}
