import type { RunOptions } from '@velkor-desktop/api';
import { execVelkor } from '../engine/execVelkor.ts';
import { isVersionAtLeast } from '../versions/isVersionAtLeast.ts';

/** Without a name it is the engine's default machine. */
export async function restartMachine(
  machineName: string,
  vmType: string | undefined,
  velkorVersion: string | undefined,
  options?: RunOptions,
): Promise<void> {
  const run = (command: string, runOptions?: RunOptions) =>
    execVelkor(['machine', command, machineName].filter(Boolean), vmType, runOptions);
  if (isVersionAtLeast(velkorVersion, '6.1.0')) {
    await run('restart', options);
  } else {
    await run('stop');
    await run('start', options);
  }
}
