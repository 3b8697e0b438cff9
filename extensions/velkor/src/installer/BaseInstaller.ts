import type { InstallCheck } from '@velkor-desktop/api';
import { isVersionAtLeast } from '../versions/isVersionAtLeast.ts';
import { parseVersion } from '../versions/parseVersion.ts';
import { getBundledVelkorVersion } from './bundledVelkor.ts';
import type { Installer } from './Installer.ts';

export abstract class BaseInstaller implements Installer {
  abstract install(): Promise<boolean>;
  abstract update(): Promise<boolean>;
  abstract getPreflightChecks(): InstallCheck[];
  abstract getUpdatePreflightChecks(): InstallCheck[];

  /** Nobody knows whether an engine that tells no version is an old one. */
  requireUpdate(installedVersion: string): boolean {
    const isKnown = parseVersion(installedVersion) !== null;
    return isKnown && !isVersionAtLeast(installedVersion, getBundledVelkorVersion());
  }
}
