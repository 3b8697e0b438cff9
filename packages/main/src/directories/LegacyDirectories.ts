import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Host } from '../host/Host.ts';
import { isMac } from '../host/platform.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { ApplicationDirectories } from './ApplicationDirectories.ts';
import { managedDefaultsDirectory } from './managedDefaultsDirectory.ts';

/** Everything under one folder: on Windows and macOS, in old installations, and where the user names that folder. */
export class LegacyDirectories extends ApplicationDirectories {
  static readonly XDG_DATA_DIRECTORY = join('.local', 'share', 'containers', 'velkor-desktop');
  /** The environment variable with which the user names the folder. */
  static readonly VELKOR_DESKTOP_HOME_DIR = 'VELKOR_DESKTOP_HOME_DIR';

  readonly #managedPreferences: string | undefined;

  constructor(host: Host, product: ProductConfiguration) {
    const chosen = host.env[LegacyDirectories.VELKOR_DESKTOP_HOME_DIR];
    const root = resolve(chosen || join(host.homeFolder, LegacyDirectories.XDG_DATA_DIRECTORY));
    try {
      mkdirSync(root, { recursive: true });
    } catch (error: unknown) {
      // The user is told by a window, for which it is too early.
      console.error(`Unable to create ${root}`, error);
    }
    super({
      configuration: join(root, 'configuration'),
      data: root,
      managedDefaults: managedDefaultsDirectory(host, product),
    });
    this.#managedPreferences = isMac(host) ? '/Library/Managed Preferences' : undefined;
  }

  override getManagedPreferencesDir(userName = ''): string | undefined {
    return this.#managedPreferences && join(this.#managedPreferences, userName);
  }
}
