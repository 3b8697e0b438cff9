import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { onTestFinished } from 'vitest';
import type { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { type ConfigurationRegistryParts, openConfigurationRegistry } from './openConfigurationRegistry.ts';

/** The application's own registry, in a temporary folder when none is given; closed when the test is over. */
export async function createTestConfigurationRegistry({
  folder,
  ...parts
}: ConfigurationRegistryParts & { folder?: string } = {}): Promise<ConfigurationRegistry> {
  const registry = await openConfigurationRegistry(folder ?? (await createTemporaryFolder()), parts);
  onTestFinished(() => registry.asyncDispose());
  return registry;
}
