import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Host } from '../host/Host.ts';
import { isLinux } from '../host/platform.ts';
import { LegacyDirectories } from './LegacyDirectories.ts';

/** Decides, before there are any services, where the application keeps its files. */
export class DirectoriesSelector {
  readonly #host: Host;

  constructor(host: Host) {
    this.#host = host;
  }

  /** Only new installations on Linux do: one that has its settings in the old place keeps them there. */
  shouldUseXDGDirectories(): boolean {
    const { env, homeFolder } = this.#host;
    return (
      isLinux(this.#host) &&
      !env[LegacyDirectories.VELKOR_DESKTOP_HOME_DIR] &&
      !existsSync(join(homeFolder, LegacyDirectories.XDG_DATA_DIRECTORY, 'configuration'))
    );
  }
}
