import type { ProviderConnectionStatus } from '@velkor-desktop/api';
import type { MachineInfo } from '../machines/MachineInfo.ts';

/** Brings the system's certificates into the running machines. */
export class VelkorCertificateSync {
  constructor(
    readonly machineStatuses: ReadonlyMap<string, ProviderConnectionStatus>,
    readonly machineInfos: ReadonlyMap<string, MachineInfo>,
  ) {}

  async synchronizeAll(): Promise<void> {}
}
