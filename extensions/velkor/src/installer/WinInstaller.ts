/*
 * Puts the engine on a Windows computer by handing the bundled package to Windows Installer and
 * turning its exit code into a result. An update first removes an installation of the legacy kind
 * and then takes the same path as a fresh install. The preflight checks come unchanged from the
 * platform object.
 */
import { join } from 'node:path';
import { arch } from 'node:process';
import { type InstallCheck, process } from '@velkor-desktop/api';
import type { WinPlatform } from '../platforms/WinPlatform.ts';
import { BaseInstaller } from './BaseInstaller.ts';
import { getBundledFileName } from './bundledVelkor.ts';
import type { VelkorWindowsLegacyInstaller } from './VelkorWindowsLegacyInstaller.ts';

const CANCELLED = 1602;
/** The engine is installed. Windows Installer asks for the restart itself. */
const RESTART_NEEDED = [1641, 3010];

/** Runs the engine's package with Windows Installer, which leads the user through it. */
export class WinInstaller extends BaseInstaller {
  constructor(
    private readonly assetsFolder: string,
    private readonly winPlatform: Pick<WinPlatform, 'getPreflightChecks' | 'getUpdatePreflightChecks'>,
    private readonly legacyVelkorInstaller: Pick<VelkorWindowsLegacyInstaller, 'isInstalled' | 'uninstall'>,
    private readonly architecture: string = arch,
  ) {
    super();
  }

  protected get packagePath(): string {
    // Any processor other than arm64 gets the x64 package, so `ia32` leads to x64 too.
    const fileName = getBundledFileName('win32', this.architecture === 'arm64' ? 'arm64' : 'x64');
    return join(this.assetsFolder, fileName);
  }

  getPreflightChecks(): InstallCheck[] {
    return this.winPlatform.getPreflightChecks();
  }

  getUpdatePreflightChecks(): InstallCheck[] {
    return this.winPlatform.getUpdatePreflightChecks();
  }

  async update(): Promise<boolean> {
    // The old installation has to be gone first: if removing it fails, the update rejects here and
    // the new package isn't started.
    if (await this.legacyVelkorInstaller.isInstalled()) await this.legacyVelkorInstaller.uninstall();
    return this.install();
  }

  install(): Promise<boolean> {
    const path = this.packagePath;
    const missing = `Can't find Velkor setup package! Path: ${path} doesn't exists.`;
    return this.runPackage(missing, async () => {
      try {
        await process.exec('msiexec', ['/package', path]);
        return true;
      } catch (error: unknown) {
        // 1602 gives false, 3010 gives true, and another code, such as 1603, or an error without
        // one is thrown on.
        const exitCode = error instanceof Error && 'exitCode' in error ? error.exitCode : undefined;
        if (exitCode === CANCELLED) return false;
        if (RESTART_NEEDED.some(code => code === exitCode)) return true;
        throw error;
      }
    });
  }
}
