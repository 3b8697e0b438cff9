import type { ExtensionContext } from '@velkor-desktop/api';
import type { Machines } from '../machines/Machines.ts';
import { RegistryConfigurationImpl } from './RegistryConfigurationImpl.ts';
import type { VelkorConfiguration } from './VelkorConfiguration.ts';

export class VelkorConfigurationImpl implements VelkorConfiguration {
  readonly registryConfiguration: RegistryConfigurationImpl;

  constructor(
    readonly extensionContext: ExtensionContext,
    machines: Machines,
  ) {
    this.registryConfiguration = new RegistryConfigurationImpl(machines);
  }

  async init(): Promise<void> {
    await this.registryConfiguration.init();
  }

  async isRosettaEnabled(): Promise<boolean> {
    return true;
  }

  async updateRosettaSetting(_useRosetta: boolean): Promise<void> {}

  async updateMachineProviderSettings(_provider: string): Promise<void> {}
}
