import type { Host } from '../host/Host.ts';
import { isMac, isWindows } from '../host/platform.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';

/** Where the platform's administrators put settings for every user of the machine. */
export function managedDefaultsDirectory(host: Host, { paths: { managed } }: ProductConfiguration): string {
  if (isMac(host)) return managed.macOS;
  if (isWindows(host)) {
    return managed.windows.replace('%PROGRAMDATA%', () => host.env.PROGRAMDATA || 'C:\\ProgramData');
  }
  return host.env.FLATPAK_ID ? managed.flatpak : managed.linux;
}
