/*
 * Installs or updates the engine on macOS by handing the bundled package to the system's own
 * installer and then asking the installed program for its version. An update takes the same path
 * as a first installation and differs only in its preflight checks. The result rests on that
 * version, not on how the installer ended.
 */
import { join } from 'node:path';
import { type InstallCheck, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import { MacCPUCheck } from '../checks/mac/MacCPUCheck.ts';
import { MacMemoryCheck } from '../checks/mac/MacMemoryCheck.ts';
import { MacVelkorInstallCheck } from '../checks/mac/MacVelkorInstallCheck.ts';
import { MacVersionCheck } from '../checks/mac/MacVersionCheck.ts';
import { isVersionAtLeast } from '../versions/isVersionAtLeast.ts';
import { BaseInstaller } from './BaseInstaller.ts';
import { getBundledFileName, getBundledVelkorVersion } from './bundledVelkor.ts';

const INSTALLED_PROGRAM = '/opt/velkor/bin/velkor';

/** Opens the engine's package in the system's own installer. */
export class MacOSInstaller extends BaseInstaller {
  constructor(private readonly assetsFolder: string) {
    super();
  }

  protected get packagePath(): string {
    return join(this.assetsFolder, getBundledFileName('darwin'));
  }

  getPreflightChecks(): InstallCheck[] {
    return [new MacCPUCheck(), new MacMemoryCheck(), new MacVersionCheck()];
  }

  getUpdatePreflightChecks(): InstallCheck[] {
    return [new MacVelkorInstallCheck()];
  }

  update(): Promise<boolean> {
    return this.install();
  }

  install(): Promise<boolean> {
    const path = this.packagePath;
    const missing = `Can't find Velkor package! Path: ${path} doesn't exist.`;
    return this.runPackage(missing, async () => {
      // With -W, open returns only once the application it started has quit. Without it the
      // version would be asked before anything is installed.
      await process.exec('open', [path, '-W']);
      return hasBundledVersion();
    });
  }
}

/** The installer ends well, too, when the user has closed it, and an older engine may be there. */
async function hasBundledVersion(): Promise<boolean> {
  // The last word counts, so "velkor version 6.2.0" gives "6.2.0". A program that is absent or
  // fails gives undefined, which counts as not installed.
  const version = await askProgram(token => process.exec(INSTALLED_PROGRAM, ['--version'], { token })).then(
    ({ stdout }) => stdout.split(' ').at(-1),
    () => undefined,
  );
  return isVersionAtLeast(version, getBundledVelkorVersion('darwin'));
}
