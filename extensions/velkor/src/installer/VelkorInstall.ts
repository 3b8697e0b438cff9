import type { InstallCheck, Provider } from '@velkor-desktop/api';
import type { Installer } from './Installer.ts';

/** Installs the engine that comes with the application, where there is an installer for the system. */
export class VelkorInstall {
  constructor(private readonly installer?: Installer) {}

  isAbleToInstall(): boolean {
    return this.installer !== undefined;
  }

  getInstallChecks(): InstallCheck[] {
    return this.installer?.getPreflightChecks() ?? [];
  }

  async doInstallVelkor(_provider: Provider): Promise<void> {
    await this.installer?.install();
  }
}
