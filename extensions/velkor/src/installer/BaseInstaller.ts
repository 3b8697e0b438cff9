import { existsSync } from 'node:fs';
import { type InstallCheck, ProgressLocation, window } from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { stderrOf } from '../engine/stderrOf.ts';
import { isVersionAtLeast } from '../versions/isVersionAtLeast.ts';
import { parseVersion } from '../versions/parseVersion.ts';
import { getBundledVelkorVersion } from './bundledVelkor.ts';
import type { Installer } from './Installer.ts';

export abstract class BaseInstaller implements Installer {
  abstract install(): Promise<boolean>;
  abstract update(): Promise<boolean>;
  abstract getPreflightChecks(): InstallCheck[];
  abstract getUpdatePreflightChecks(): InstallCheck[];
  /** The engine's package, which not every build of the application has. */
  protected abstract readonly packagePath: string;

  /**
   * Nobody knows whether an engine that tells no version is an old one. Without the package, an update would only remove what
   * is there.
   */
  requireUpdate(installedVersion: string): boolean {
    const isKnown = parseVersion(installedVersion) !== null;
    const isOlder = isKnown && !isVersionAtLeast(installedVersion, getBundledVelkorVersion());
    return isOlder && existsSync(this.packagePath);
  }

  /** Hands the system's own installer the engine's package, while the application's icon shows that something goes on. */
  protected async runPackage(
    /** What the user reads first when the application came without the package. */
    missing: string,
    run: () => Promise<boolean>,
  ): Promise<boolean> {
    return window.withProgress({ location: ProgressLocation.APP_ICON }, async progress => {
      progress.report({ increment: 5 });
      try {
        if (!existsSync(this.packagePath)) {
          throw new Error(`${missing} This build of Velkor Desktop comes without it`);
        }
        const isInstalled = await run();
        progress.report({ increment: 80 });
        if (isInstalled) window.showNotification({ title: 'Velkor is successfully installed.' });
        return isInstalled;
      } catch (error: unknown) {
        console.error('Error during install!', error);
        const problem = `Unexpected error, during Velkor installation: ${stderrOf(error) || error}`;
        await window.showErrorMessage(escapeMarkdown(problem), 'OK');
        return false;
      } finally {
        progress.report({ increment: -1 });
      }
    });
  }
}
