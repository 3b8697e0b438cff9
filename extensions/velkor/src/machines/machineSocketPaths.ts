/*
 * Finds the path at which a machine's engine can be reached. The engine's program is asked first;
 * when that fails or prints nothing, the path is worked out from the machine's name, the platform
 * and, on Linux, the engine's version. Whether anything listens there isn't checked.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { env } from '@velkor-desktop/api';
import { appHomeDir } from '../engine/engineFolders.ts';
import { queryVelkor } from '../engine/queryVelkor.ts';
import { calcPipeName } from '../platforms/calcPipeName.ts';
import { isVelkorSocketLocationMoved } from '../versions/engineFeatures.ts';
import type { MachineInfo } from './MachineInfo.ts';

/** No longer path can be the name of a socket on macOS. */
const MACOS_MAX_SOCKET_PATH_LENGTH = 104;

/** Where the engine in the machine answers: a socket, or a named pipe on Windows. */
export async function getMachineSocketPath(
  { name, vmType }: Pick<MachineInfo, 'name' | 'vmType'>,
  engineVersion: string | undefined,
): Promise<string> {
  const field = env.isWindows ? 'VelkorPipe' : 'VelkorSocket';
  const inspect = ['machine', 'inspect', '--format', `{{.ConnectionInfo.${field}.Path}}`, name];
  try {
    const { stdout } = await queryVelkor(inspect, env.isWindows ? undefined : vmType);
    // Empty output isn't an error, but falls through to the calculated path like a failed query.
    if (stdout) return stdout;
  } catch {
    console.debug('Velkor extension:', 'Failed to read socketPath from machine inspect');
  }
  if (env.isWindows) return calcPipeName(name);
  return env.isMac ? calcMacosSocketPath(name) : calcLinuxSocketPath(name, engineVersion);
}

export function calcMacosSocketPath(machineName: string): string {
  const path = join(appHomeDir(), 'machine', machineName, 'velkor.sock');
  // The machine's name counts towards the length, so two machines of one user can have their
  // sockets in different folders.
  return path.length > MACOS_MAX_SOCKET_PATH_LENGTH
    ? join(homedir(), '.velkor', machineName, 'velkor.sock')
    : path;
}

export function calcLinuxSocketPath(machineName: string, engineVersion: string | undefined): string {
  // In the `qemu` folder the path no longer depends on the machine's name.
  const folder = isVelkorSocketLocationMoved(engineVersion) ? 'qemu' : machineName;
  return join(appHomeDir(), 'machine', folder, 'velkor.sock');
}
