import type { RegistryConfiguration } from './RegistryConfiguration.ts';

/** The settings that the engine takes from the user's `containers.conf`. */
export interface VelkorConfiguration {
  readonly registryConfiguration: RegistryConfiguration;
  /** Whether machines run programs for Intel processors through Rosetta. */
  isRosettaEnabled(): Promise<boolean>;
  updateRosettaSetting(useRosetta: boolean): Promise<void>;
  /** Chooses the provider of new machines, such as `libkrun`. */
  updateMachineProviderSettings(provider: string): Promise<void>;
}
