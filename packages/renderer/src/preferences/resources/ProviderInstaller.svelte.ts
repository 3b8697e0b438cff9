import type { PreflightCheckResult } from '@velkor-desktop/core-api/preflight-check';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { type PreflightCheck, runPreflightChecks } from '../../providers/runPreflightChecks.ts';

/** Installs providers, when the machine is ready for it, and goes on to their first connection. */
export class ProviderInstaller {
  /** The internal ids of those that are being installed. */
  installing = $state.raw<ReadonlySet<string>>(new Set());
  /** Where a connection is to be created once it is installed. */
  awaited = $state.raw<{ provider: ProviderInfo; displayName: string }>();
  failedChecks = $state.raw<PreflightCheckResult[]>([]);
  /** Whether the user is to see why it is not installed. */
  isDialogOpen = $state(false);

  /** Takes what leads to where connections are created. */
  constructor(private readonly openCreation: (provider: ProviderInfo) => void) {}

  /** To be called with each state of the providers. */
  follow(providers: readonly ProviderInfo[]): void {
    const installed = providers.find(
      ({ name, status }) => name === this.awaited?.provider.name && ['ready', 'installed'].includes(status),
    );
    if (!installed) return;
    this.awaited = undefined;
    this.isDialogOpen = false;
    this.openCreation(installed);
  }

  async install(provider: ProviderInfo, displayName: string): Promise<void> {
    const { internalId, name } = provider;
    this.awaited = { provider, displayName };
    this.isDialogOpen = false;
    this.installing = new Set(this.installing).add(internalId);
    try {
      const { passed } = await runPreflightChecks(window.runInstallPreflightChecks, internalId, checks =>
        this.showChecks(checks),
      );
      if (passed) {
        await window.installProvider(internalId);
        this.failedChecks = [];
      } else {
        this.isDialogOpen = true;
      }
    } catch (error: unknown) {
      console.error(`Unable to install ${name}`, error);
    } finally {
      this.installing = new Set([...this.installing].filter(id => id !== internalId));
    }
  }

  showChecks(checks: readonly PreflightCheck[]): void {
    this.failedChecks = checks.flatMap(({ successful, ...check }) =>
      successful === false ? [{ ...check, successful }] : [],
    );
  }
}
