import type { Host } from '../host/Host.ts';

/** The operating system as the analytics service calls it. */
export function platformName({ platform }: Host): string {
  if (platform.startsWith('win')) return 'Windows';
  if (platform.startsWith('darwin')) return 'Mac';
  return platform.charAt(0).toUpperCase() + platform.slice(1);
}
