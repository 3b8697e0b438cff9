import type { RunOptions } from '@velkor-desktop/api';
import type { VelkorConfiguration } from '../configuration/VelkorConfiguration.ts';

/** Lets machines on Apple's processors run programs for Intel's. */
export class RosettaProvisioner {
  constructor(readonly configuration: VelkorConfiguration) {}

  async checkRosettaMacArm(): Promise<void> {}

  /** Touches no machine. */
  async needsRosettaEnableFile(_velkorVersion: string, _vmType: string | undefined): Promise<boolean> {
    return false;
  }

  /** Resolves with whether the machine, which must be running, was restarted. */
  async provisionAndRestartForRosetta(
    _machineName: string,
    _vmType: string | undefined,
    _velkorVersion: string,
    _options?: RunOptions,
  ): Promise<boolean> {
    return false;
  }
}
