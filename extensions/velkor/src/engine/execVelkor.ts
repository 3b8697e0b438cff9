import { process, type RunOptions, type RunResult } from '@velkor-desktop/api';
import { getProviderByLabel } from '../machines/machineTypes.ts';
import { getVelkorCli } from './getVelkorCli.ts';

/**
 * Runs the engine's program. The type of a machine, or its label, chooses the provider whose machines the command is about.
 * Fails with a `RunError`.
 */
export function execVelkor(args: string[], provider?: string, options: RunOptions = {}): Promise<RunResult> {
  if (!provider) return process.exec(getVelkorCli(), args, { ...options });
  const env = { ...options.env, CONTAINERS_MACHINE_PROVIDER: getProviderByLabel(provider) };
  return process.exec(getVelkorCli(), args, { ...options, env });
}
