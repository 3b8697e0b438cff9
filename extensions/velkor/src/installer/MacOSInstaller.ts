import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { type InstallCheck, ProgressLocation, process, window } from '@velkor-desktop/api';
import { MacCPUCheck } from '../checks/mac/MacCPUCheck.ts';
import { MacMemoryCheck } from '../checks/mac/MacMemoryCheck.ts';
import { MacVelkorInstallCheck } from '../checks/mac/MacVelkorInstallCheck.ts';
import { MacVersionCheck } from '../checks/mac/MacVersionCheck.ts';
import { stderrOf } from '../engine/stderrOf.ts';
import { isVersionAtLeast } from '../versions/isVersionAtLeast.ts';
import { BaseInstaller } from './BaseInstaller.ts';
import { getBundledFileName, getBundledVelkorVersion } from './bundledVelkor.ts';

const INSTALLED_PROGRAM = '/opt/velkor/bin/velkor';

/** Opens the engine's package in the system's own installer. */
export class MacOSInstaller extends BaseInstaller {
  constructor(private readonly assetsFolder: string) {
    super();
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
    return window.withProgress({ location: ProgressLocation.APP_ICON }, async progress => {
      progress.report({ increment: 5 });
      try {
        const path = join(this.assetsFolder, getBundledFileName('darwin'));
        if (!existsSync(path)) throw new Error(`Can't find Velkor package! Path: ${path} doesn't exist.`);
        return await openPackage(path, () => progress.report({ increment: 80 }));
      } finally {
        progress.report({ increment: -1 });
      }
    });
  }
}

async function openPackage(path: string, onClosed: () => void): Promise<boolean> {
  try {
    await process.exec('open', [path, '-W']);
  } catch (error: unknown) {
    console.error('Error during install!', error);
    const problem = `Unexpected error, during Velkor installation: ${stderrOf(error) || error}`;
    await window.showErrorMessage(problem, 'OK');
    return false;
  }
  onClosed();
  const isInstalled = await hasBundledVersion();
  if (isInstalled) window.showNotification({ body: 'Velkor is successfully installed.' });
  return isInstalled;
}

/** The installer ends well, too, when the user has closed it, and an older engine may be there. */
async function hasBundledVersion(): Promise<boolean> {
  const version = await process.exec(INSTALLED_PROGRAM, ['--version']).then(
    ({ stdout }) => stdout.split(' ').at(-1),
    () => undefined,
  );
  return isVersionAtLeast(version, getBundledVelkorVersion('darwin'));
}
