/*
 * Chooses a formatter by the host's platform and keeps the resulting name, so that an unsupported
 * platform fails on construction and not when a report is written.
 */
import type { Host } from '../host/Host.ts';

const names: Partial<Record<NodeJS.Platform, (host: Host) => string>> = {
  win32: ({ systemVersion, architecture }) => `${systemVersion} - ${architecture}`,
  // Flatpak sets FLATPAK_ID for the apps it runs, which gives a name such as Linux - 6.1.0
  // (flatpak).
  linux: ({ systemRelease, env }) => `Linux - ${systemRelease}${env.FLATPAK_ID ? ' (flatpak)' : ''}`,
  darwin: ({ systemRelease, architecture }) => `macOS ${systemRelease} - ${architecture}`,
  freebsd: ({ systemRelease, architecture }) => `FreeBSD ${systemRelease} - ${architecture}`,
};

/** Names the operating system for bug reports. */
export class SystemInfo {
  readonly #name: string;

  constructor(host: Host) {
    const name = names[host.platform];
    if (!name) throw new Error(`unknown platform: ${host.platform}`);
    this.#name = name(host);
  }

  getSystemName(): string {
    return this.#name;
  }
}
