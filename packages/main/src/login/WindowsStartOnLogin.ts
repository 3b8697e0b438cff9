import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname, join, normalize } from 'node:path';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Application } from '@velkor-desktop/shell/Application';
import type { Host } from '../host/Host.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import type { LoginEntry } from './LoginEntry.ts';
import { MINIMIZE, START } from './loginSettings.ts';

const STARTUP_FOLDER = 'Microsoft/Windows/Start Menu/Programs/Startup';

/** A startup entry of Windows, which the user can also switch off in the system's own settings. */
export class WindowsStartOnLogin implements LoginEntry {
  constructor(
    private readonly app: Pick<Application, 'getAppPath' | 'setLoginItemSettings' | 'getLoginItemSettings'>,
    private readonly host: Host,
    private readonly product: Pick<ProductConfiguration, 'name' | 'artifactName'>,
    private readonly configurationRegistry: IConfigurationRegistry,
  ) {}

  shouldEnable(): boolean {
    const { env, executable, temporaryFolder } = this.host;
    if (env.PORTABLE_EXECUTABLE_FILE || !executable.startsWith(temporaryFolder)) return true;
    console.warn('Skipping start on login option as the app is running from a temporary path');
    return false;
  }

  async enable(force: boolean): Promise<void> {
    if (!this.shouldEnable()) return;
    void this.#removeLegacyScript();
    const isMinimized = this.configurationRegistry.getConfiguration().get(MINIMIZE) === true;
    this.app.setLoginItemSettings?.({
      openAtLogin: true,
      path: this.#quotedBinaryPath(),
      // The application's folder comes where a start expects it. The shell puts arguments into quotes itself.
      args: [this.app.getAppPath(), ...(isMinimized ? ['--minimized'] : [])],
      enabled: force || (this.#findMatchingLaunchItem()?.enabled ?? true),
    });
  }

  async disable(): Promise<void> {
    this.app.setLoginItemSettings?.({ openAtLogin: false });
  }

  async syncStartupPreference(): Promise<void> {
    const isEnabled = this.#findMatchingLaunchItem()?.enabled ?? false;
    await this.configurationRegistry.updateConfigurationValue(START, isEnabled);
  }

  #findMatchingLaunchItem(): { enabled: boolean } | undefined {
    const wanted = comparable(this.#resolveBinaryPath());
    // It tells only of entries that start this program.
    const settings = this.app.getLoginItemSettings?.({ path: this.#quotedBinaryPath() });
    return settings?.launchItems.find(({ path }) => comparable(path) === wanted);
  }

  /** The shell reads it as the beginning of a command line. */
  #quotedBinaryPath(): string {
    return `"${this.#resolveBinaryPath()}"`;
  }

  /** The file that will still be there at the next login. */
  #resolveBinaryPath(): string {
    const { env, executable } = this.host;
    if (env.PORTABLE_EXECUTABLE_FILE) return env.PORTABLE_EXECUTABLE_FILE;
    if (!env.APPDATA) return executable;
    const { artifactName, name } = this.product;
    const installed = join(dirname(env.APPDATA), 'local', 'Programs', artifactName, `${name}.exe`);
    return existsSync(installed) ? installed : executable;
  }

  /** Earlier versions were started by a script. */
  async #removeLegacyScript(): Promise<void> {
    if (!this.host.env.APPDATA) return;
    const file = join(this.host.env.APPDATA, STARTUP_FOLDER, `${this.product.artifactName}.vbs`);
    try {
      await rm(file, { force: true });
    } catch (error: unknown) {
      console.error(`Got error when removing ${file} file: ${error}`);
    }
  }
}

function comparable(path: string): string {
  return normalize(path).toLowerCase();
}
