import type { TelemetryLogger } from '@velkor-desktop/api';
import { askPowerShell } from './runPowerShell.ts';

const ADMINISTRATORS = 'S-1-5-32-544';

interface Answer {
  isYes: boolean;
  /** For telemetry: what PowerShell printed, or the error. */
  details: Record<string, unknown>;
}

/** Asks Windows about itself. What can't be found out counts as a no. */
export class PowerShellClient {
  #hasNoVirtualMachinePlatform = false;

  constructor(private readonly telemetryLogger: Pick<TelemetryLogger, 'logUsage'>) {}

  /** A no stays one: Windows has to restart for another answer. */
  async isVirtualMachineAvailable(): Promise<boolean> {
    if (this.#hasNoVirtualMachinePlatform) return false;
    const { isYes, details } = await ask(
      `(Get-WmiObject -Query "Select * from Win32_OptionalFeature where InstallState = '1'").Name | select-string VirtualMachinePlatform`,
      output => output.includes('VirtualMachinePlatform'),
    );
    if (!isYes) this.telemetryLogger.logUsage('check.isVirtualMachineAvailable', details);
    this.#hasNoVirtualMachinePlatform = !isYes && !('error' in details);
    return isYes;
  }

  async isVirtualizationFirmwareEnabled(): Promise<boolean> {
    const { isYes, details } = await ask(
      '(Get-CimInstance Win32_Processor | Select-Object -First 1 -ExpandProperty VirtualizationFirmwareEnabled)',
    );
    // Under Hyper-V, Windows is a guest itself, and the processor says no.
    if (isYes || (await this.isHypervisorPresent())) return true;
    const record = { ...details, hypervisorPresent: false };
    this.telemetryLogger.logUsage('check.isVirtualizationFirmwareEnabled', record);
    return false;
  }

  async isHypervisorPresent(): Promise<boolean> {
    const { isYes, details } = await ask('(Get-CimInstance Win32_ComputerSystem).HypervisorPresent');
    if (!isYes) this.telemetryLogger.logUsage('check.isHypervisorPresent', details);
    return isYes;
  }

  /** Whether the user could have administrator rights, now or after consent. */
  async isUserAdmin(): Promise<boolean> {
    const { isYes } = await ask(
      `$null -ne (& "$env:WINDIR\\System32\\whoami.exe" /groups /fo csv | ConvertFrom-Csv | Where-Object {$_.SID -eq "${ADMINISTRATORS}"})`,
    );
    return isYes;
  }

  async isHyperVInstalled(): Promise<boolean> {
    return (await ask('Get-Service vmms', () => true)).isYes;
  }

  async isHyperVRunning(): Promise<boolean> {
    return (await ask('@(Get-Service vmms).Status', output => output === 'Running')).isYes;
  }

  /** Whether the application runs with administrator rights. */
  async isRunningElevated(): Promise<boolean> {
    const { isYes } = await ask(
      '(New-Object Security.Principal.WindowsPrincipal([Security.Principal.WindowsIdentity]::GetCurrent())).IsInRole([Security.Principal.WindowsBuiltInRole]::Administrator)',
    );
    return isYes;
  }
}

async function ask(
  command: string,
  isYes: (output: string) => boolean = output => output === 'True',
): Promise<Answer> {
  try {
    const details = await askPowerShell(command);
    return { isYes: isYes(details.stdout.trim()), details: { ...details } };
  } catch (error: unknown) {
    return { isYes: false, details: { error } };
  }
}
