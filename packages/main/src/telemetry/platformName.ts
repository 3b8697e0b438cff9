import type { Host } from '../host/Host.ts';
import { isMac, isWindows } from '../host/platform.ts';

/** The operating system as the analytics service calls it. */
export function platformName(host: Host): string {
  if (isWindows(host)) return 'Windows';
  if (isMac(host)) return 'Mac';
  return host.platform.charAt(0).toUpperCase() + host.platform.slice(1);
}
