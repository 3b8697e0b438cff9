import { homedir } from 'node:os';
import { join } from 'node:path';
import { env } from '@velkor-desktop/api';

/** Where the engine keeps its data, such as the machines' sockets. */
export function appHomeDir(): string {
  return join(homedir(), '.local', 'share', 'containers', 'velkor');
}

/** Where the engine keeps the configuration of its machines. */
export function appConfigDir(): string {
  return join(homedir(), '.config', 'containers', 'velkor');
}

/** Where the engine looks for the user's configuration, such as `containers.conf`. */
export function configurationFolder(): string {
  if (env.isWindows) return join(homedir(), 'AppData', 'Roaming', 'containers');
  return join((env.isLinux && process.env.XDG_CONFIG_HOME) || join(homedir(), '.config'), 'containers');
}
