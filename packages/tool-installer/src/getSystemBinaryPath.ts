import { homedir } from 'node:os';
import { join } from 'node:path';
import { env } from '@velkor-desktop/api';

const localBinDir = '/usr/local/bin';

/** Where a program lies that can be run from every terminal. */
export function getSystemBinaryPath(binaryName: string): string {
  if (env.isWindows) {
    const file = binaryName.endsWith('.exe') ? binaryName : `${binaryName}.exe`;
    return join(homedir(), 'AppData', 'Local', 'Microsoft', 'WindowsApps', file);
  }
  if (env.isMac || env.isLinux) return join(localBinDir, binaryName);
  throw new Error(`unsupported platform: ${process.platform}.`);
}
