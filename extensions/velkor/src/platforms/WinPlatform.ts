import { unlink } from 'node:fs/promises';
import { win32 } from 'node:path';
import {
  type ExtensionContext,
  env,
  type InstallCheck,
  type Logger,
  type TelemetryLogger,
} from '@velkor-desktop/api';
import { SequenceCheck } from '../checks/SequenceCheck.ts';
import { WarningCheck } from '../checks/WarningCheck.ts';
import { createWindowsChecks } from '../checks/windows/createWindowsChecks.ts';
import { HyperVCheck } from '../checks/windows/HyperVCheck.ts';
import { HyperVVelkorVersionCheck } from '../checks/windows/HyperVVelkorVersionCheck.ts';
import { WinVersionCheck } from '../checks/windows/WinVersionCheck.ts';
import { WSL2Check } from '../checks/windows/WSL2Check.ts';
import { WSLVelkorVersionCheck } from '../checks/windows/WSLVelkorVersionCheck.ts';
import { WSLVersionCheck } from '../checks/windows/WSLVersionCheck.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import type { HyperVPrep } from './windows/HyperVPrep.ts';
import { PowerShellClient } from './windows/PowerShellClient.ts';

/** Machines are listed all the time, while Windows takes seconds to answer. A no may only be an answer that was missed. */
export const REFUSAL_HOLDS = 60_000;

/** What Windows has for running machines. */
export class WinPlatform {
  /** Whether the installed WSL can run the machines of an engine of the version. */
  readonly wslVelkorVersionCheck = new WSLVelkorVersionCheck();
  readonly #systemChecks: InstallCheck[];
  readonly #wslCheck: SequenceCheck;
  readonly #hyperVSequenceCheck: SequenceCheck;
  #hasNoWSLUntil = 0;

  constructor(
    extensionContext: Pick<ExtensionContext, 'subscriptions'>,
    telemetryLogger: Pick<TelemetryLogger, 'logUsage'>,
    velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    hyperVPrep?: HyperVPrep,
  ) {
    const powerShell = new PowerShellClient(telemetryLogger);
    const checks = createWindowsChecks(powerShell);
    this.#wslCheck = new SequenceCheck('WSL platform', [
      // First, since it offers to install WSL, and the rest comes with that.
      new WSL2Check(checks.userAdminCheck, extensionContext, () => {
        this.#hasNoWSLUntil = 0;
      }),
      new WSLVersionCheck(),
      checks.virtualMachinePlatformCheck,
    ]);
    this.#hyperVSequenceCheck = new SequenceCheck('Hyper-V Platform', [
      new HyperVVelkorVersionCheck(velkorBinary),
      new HyperVCheck(checks, powerShell, hyperVPrep),
    ]);
    this.#systemChecks = [
      checks.winBitCheck,
      new WinVersionCheck(),
      checks.winMemoryCheck,
      new WarningCheck(checks.virtualizationFirmwareCheck),
    ];
  }

  /** One of the two platforms for machines is enough, so that neither is a must. */
  getPreflightChecks(): InstallCheck[] {
    const platforms = [this.#wslCheck, this.#hyperVSequenceCheck].map(check => new WarningCheck(check));
    return [...this.#systemChecks, ...platforms, ...this.getUpdatePreflightChecks()];
  }

  getUpdatePreflightChecks(): InstallCheck[] {
    return [new WarningCheck(this.wslVelkorVersionCheck)];
  }

  async isWSLEnabled(): Promise<boolean> {
    if (!env.isWindows || performance.now() < this.#hasNoWSLUntil) return false;
    const { successful } = await this.#wslCheck.execute();
    if (!successful) this.#hasNoWSLUntil = performance.now() + REFUSAL_HOLDS;
    return successful;
  }

  async isHyperVEnabled(): Promise<boolean> {
    return env.isWindows && (await this.#hyperVSequenceCheck.execute()).successful;
  }

  /** Where the engine puts the machine's socket. */
  getApiSocketPath(machineName: string): string | undefined {
    const { TEMP, LOCALAPPDATA } = process.env;
    const folder = TEMP || (LOCALAPPDATA && win32.join(LOCALAPPDATA, 'Temp'));
    return folder ? win32.join(folder, 'velkor', `${machineName}-api.sock`) : undefined;
  }

  /** For a machine that doesn't run. Resolves with whether there was one. */
  async removeStaleApiSocket(machineName: string, logger: Logger): Promise<boolean> {
    const path = this.getApiSocketPath(machineName);
    if (!path) {
      logger.warn('Unable to locate the API socket: neither TEMP nor LOCALAPPDATA is set');
      return false;
    }
    try {
      await unlink(path);
    } catch (error: unknown) {
      const isMissing = error instanceof Error && 'code' in error && error.code === 'ENOENT';
      if (!isMissing) logger.warn(`Unable to remove stale API socket ${path}`, error);
      return false;
    }
    logger.log(`Removed stale API socket ${path}`);
    return true;
  }
}
