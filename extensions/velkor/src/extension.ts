import type { ExtensionContext } from '@velkor-desktop/api';
import { RegistryConfigurationImpl } from './configuration/RegistryConfigurationImpl.ts';
import { RegistrySetup } from './credentials/RegistrySetup.ts';
import { CliMachines } from './machines/CliMachines.ts';

export async function activate(extensionContext: ExtensionContext): Promise<void> {
  const registryConfiguration = new RegistryConfigurationImpl(new CliMachines());
  await registryConfiguration.init();
  await new RegistrySetup(registryConfiguration).setup(extensionContext);
}
