import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where the engine keeps its data, such as the machines' sockets. */
export function appHomeDir(): string {
  return join(homedir(), '.local', 'share', 'containers', 'velkor');
}

/** Where the engine keeps the configuration of its machines. */
export function appConfigDir(): string {
  return join(homedir(), '.config', 'containers', 'velkor');
}
