import type { InstallCheck } from '@velkor-desktop/api';

/** Brings the engine that comes with the application onto the system. */
export interface Installer {
  /** Resolves with whether the engine is there afterwards. */
  install(): Promise<boolean>;
  /** Resolves with whether the engine is the application's afterwards. */
  update(): Promise<boolean>;
  requireUpdate(installedVersion: string): boolean;
  getPreflightChecks(): InstallCheck[];
  getUpdatePreflightChecks(): InstallCheck[];
}
