import type { CheckResult, Logger } from '@velkor-desktop/api';

/** What Windows has for running machines. */
export class WinPlatform {
  /** Whether the installed WSL can run the machines of an engine of the version. */
  readonly wslVelkorVersionCheck = {
    executeFor: async (_velkorVersion: string): Promise<CheckResult> => ({ successful: true }),
  };

  async isWSLEnabled(): Promise<boolean> {
    return false;
  }

  async isHyperVEnabled(): Promise<boolean> {
    return false;
  }

  /** Resolves with whether there was one. */
  async removeStaleApiSocket(_machineName: string, _logger: Logger): Promise<boolean> {
    return false;
  }
}
