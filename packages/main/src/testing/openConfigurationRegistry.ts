/*
 * Opens a ConfigurationRegistry on a given folder, filling in test defaults for the parts that the
 * caller leaves out. It registers no cleanup: whoever opens the registry disposes it, which also
 * lets a test close one and open another on the same files.
 */
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { DefaultConfiguration } from '../configuration/DefaultConfiguration.ts';
import { LockedConfiguration } from '../configuration/LockedConfiguration.ts';
import type { ManagedConfiguration } from '../configuration/ManagedConfiguration.ts';
import { ApplicationDirectories } from '../directories/ApplicationDirectories.ts';
import type { Host } from '../host/Host.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { product } from '../product/product.ts';
import { createTestHost } from './createTestHost.ts';

export interface ConfigurationRegistryParts {
  apiSender?: ApiSender;
  host?: Host;
  /**
   * Has no default: when left out, the registry receives undefined.
   */
  managedConfiguration?: ManagedConfiguration;
  product?: ProductConfiguration;
}

/** The application's own registry on the folder's files: `settings.json` and the administrator's. */
export async function openConfigurationRegistry(
  folder: string,
  parts: ConfigurationRegistryParts = {},
): Promise<ConfigurationRegistry> {
  // All three locations are the same folder, so a test finds and prepares every file in one place.
  const directories = new ApplicationDirectories({
    configuration: folder,
    data: folder,
    managedDefaults: folder,
  });
  // One host serves the defaults, the locked settings and the registry itself, so they agree on
  // platform and environment.
  const host = parts.host ?? createTestHost();
  const registry = new ConfigurationRegistry(
    parts.apiSender ?? new RecordingApiSender(),
    directories,
    new DefaultConfiguration(directories, host),
    new LockedConfiguration(directories, host),
    parts.managedConfiguration,
    host,
    parts.product ?? product,
  );
  await registry.init();
  return registry;
}
