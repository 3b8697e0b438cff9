/*
 * Switches the application's macOS login item on and off, and judges by the path of the executable
 * whether that makes sense. Both switches first delete the property list of the launch agent, so
 * that it can't start the application besides, or in spite of, the login item.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Application } from '@velkor-desktop/shell/Application';
import type { Host } from '../host/Host.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import type { LoginEntry } from './LoginEntry.ts';

/** A login item of macOS. */
export class MacStartOnLogin implements LoginEntry {
  constructor(
    private readonly app: Pick<Application, 'setLoginItemSettings'>,
    private readonly host: Host,
    private readonly product: Pick<ProductConfiguration, 'name' | 'appId'>,
  ) {}

  shouldEnable(): boolean {
    const { executable, homeFolder } = this.host;
    // The closing slashes matter: without them a folder such as `/Applications Old` would match
    // too.
    const folders = ['/Applications/', join(homeFolder, 'Applications/')];
    if (folders.some(folder => executable.startsWith(folder))) return true;
    console.warn('Skipping Start on Login option as the app is not starting from an Applications folder');
    return false;
  }

  async enable(): Promise<void> {
    const { executable } = this.host;
    // Returns before anything is changed, so an existing login item or launch agent stays as it
    // was.
    if (executable.startsWith('/Volumes/')) {
      console.warn(`Cannot enable the start on login, running from a volume ${executable}`);
      return;
    }
    await this.#removeLegacyPlist();
    this.app.setLoginItemSettings?.({ openAtLogin: true });
    console.info(`Registered ${this.product.name} as a login item using ${executable} location.`);
  }

  async disable(): Promise<void> {
    await this.#removeLegacyPlist();
    this.app.setLoginItemSettings?.({ openAtLogin: false });
  }

  /** Earlier versions were started by a launch agent. */
  async #removeLegacyPlist(): Promise<void> {
    // With `force` a missing file is no error. Other failures reject, and then the login item
    // isn't touched.
    const { homeFolder } = this.host;
    await rm(join(homeFolder, 'Library', 'LaunchAgents', `${this.product.appId}.plist`), { force: true });
  }
}
