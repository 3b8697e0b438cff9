/*
 * Takes a machine down and up again: with the engine's own command from version 6.1.0 on,
 * otherwise with a stop and then a start.
 */
import type { RunOptions } from '@velkor-desktop/api';
import { execVelkor } from '../engine/execVelkor.ts';
import { isVersionAtLeast } from '../versions/isVersionAtLeast.ts';

const VELKOR_MINIMUM_VERSION_FOR_MACHINE_RESTART = '6.1.0';

export interface VelkorMachineRestartOptions {
  /** Without one it is the engine's default machine. */
  machineName?: string;
  vmType?: string;
  velkorVersion?: string;
  /** Of the command that brings the machine up. */
  runOptions?: RunOptions;
}

export async function restartMachine({
  machineName,
  vmType,
  velkorVersion,
  runOptions,
}: VelkorMachineRestartOptions): Promise<void> {
  // Without a name the argument is left out altogether, so that the engine picks the machine.
  const run = (command: string, options?: RunOptions) =>
    execVelkor(['machine', command, ...(machineName ? [machineName] : [])], vmType, options);
  if (isVersionAtLeast(velkorVersion, VELKOR_MINIMUM_VERSION_FOR_MACHINE_RESTART)) {
    await run('restart', runOptions);
  } else {
    // Awaited, so a failed stop rejects here and no start follows.
    await run('stop');
    await run('start', runOptions);
  }
}
