/*
 * Decides at startup whether the application can start on login, offers the settings if so, and
 * keeps the system's entry in step with them. The constructor picks one LoginEntry for the
 * platform; configure registers the settings, lets the entry correct START, and only then listens
 * for changes. Both the listener and the startup path go through enableStartupOnLogin and
 * disableStartupOnLogin, whose failures are logged and not thrown.
 */
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Application } from '@velkor-desktop/shell/Application';
import type { Host } from '../host/Host.ts';
import { isMac, isWindows } from '../host/platform.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import type { LoginEntry } from './LoginEntry.ts';
import { loginSettings, MINIMIZE, START } from './loginSettings.ts';
import { MacStartOnLogin } from './MacStartOnLogin.ts';
import { WindowsStartOnLogin } from './WindowsStartOnLogin.ts';

interface StartOnLoginOptions {
  app: Application;
  host: Host;
  product: ProductConfiguration;
  configurationRegistry: IConfigurationRegistry;
}

/** Lets the system start the application when the user logs in, where it can and the settings say so. */
export class StartOnLogin {
  readonly #options: StartOnLoginOptions;
  /**
   * Undefined where the platform or the shell has no login entry; configure then registers
   * nothing.
   */
  readonly #entry: LoginEntry | undefined;

  constructor(options: StartOnLoginOptions) {
    this.#options = options;
    this.#entry = createLoginEntry(options);
  }

  /**
   * Adds a listener on each call, so a second call would apply every change twice.
   */
  async configure(): Promise<void> {
    const { configurationRegistry, product } = this.#options;
    const entry = this.#entry;
    if (!entry?.shouldEnable()) return;
    configurationRegistry.registerConfigurations(loginSettings(product.name));
    try {
      // Must come before the listener below: otherwise writing true to START here would count as
      // the user's choice and force the entry on.
      await entry.syncStartupPreference?.();
    } catch (error: unknown) {
      console.error('Failed to synchronize Windows startup preference', error);
    }
    const isOn = () => configurationRegistry.getConfiguration().get(START) === true;
    configurationRegistry.onDidChangeConfiguration(({ key, value }) => {
      // Force overrides an entry that was switched off in the Windows settings.
      if (key === START && value === true) void this.enableStartupOnLogin(true);
      else if (key === START) void this.disableStartupOnLogin();
      else if (key === MINIMIZE && isOn()) void this.enableStartupOnLogin();
    });
    // Rewrites the entry at each start without force, which respects a switch-off in the system.
    if (isOn()) await this.enableStartupOnLogin();
  }

  async enableStartupOnLogin(force = false): Promise<void> {
    await this.#apply(entry => entry.enable(force));
  }

  async disableStartupOnLogin(): Promise<void> {
    await this.#apply(entry => entry.disable());
  }

  /** A failure must not stop the application. */
  async #apply(change: (entry: LoginEntry) => Promise<void>): Promise<void> {
    try {
      if (this.#entry) await change(this.#entry);
    } catch (error: unknown) {
      console.error('Unable to change whether the application starts on login', error);
    }
  }
}

function createLoginEntry({
  app,
  host,
  product,
  configurationRegistry,
}: StartOnLoginOptions): LoginEntry | undefined {
  // The shell may lack this method, and then no platform gets an entry.
  if (!app.setLoginItemSettings) return undefined;
  if (isMac(host)) return new MacStartOnLogin(app, host, product);
  if (isWindows(host)) return new WindowsStartOnLogin(app, host, product, configurationRegistry);
  return undefined;
}
