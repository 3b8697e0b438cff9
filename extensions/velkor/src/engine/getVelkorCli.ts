import { configuration, env } from '@velkor-desktop/api';

/** The user's own choice of program. */
export function getCustomBinaryPath(): string | undefined {
  return configuration.getConfiguration('velkor').get<string>('binary.path');
}

/** The engine's program: a path, or a name that the system looks up. */
export function getVelkorCli(): string {
  return getCustomBinaryPath() || (env.isWindows ? 'velkor.exe' : 'velkor');
}
