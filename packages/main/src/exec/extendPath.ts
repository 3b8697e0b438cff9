import { win32 } from 'node:path';
import type { Host } from '../host/Host.ts';
import { isMac, isWindows } from '../host/platform.ts';

const MACOS_EXTRA_PATH = '/opt/velkor/bin:/usr/local/bin:/opt/homebrew/bin:/opt/local/bin';

/** Puts the folders first in which the engine's programs are installed: a desktop application's own path lacks them. */
export function extendPath(host: Pick<Host, 'platform' | 'homeFolder'>, path = ''): string {
  if (isWindows(host)) {
    const userFolder = win32.join(host.homeFolder, 'AppData', 'Local', 'Programs', 'Velkor');
    return [userFolder, 'c:\\Program Files\\Marbeck\\Velkor', path].join(';');
  }
  if (isMac(host)) return path ? `${MACOS_EXTRA_PATH}:${path}` : MACOS_EXTRA_PATH;
  return path;
}
