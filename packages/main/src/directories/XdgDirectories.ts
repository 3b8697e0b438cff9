/*
 * Derives the configuration and data folders from the XDG variables, or from their usual places
 * under the home folder, and passes both to the base class.
 */
import { join, resolve } from 'node:path';
import type { Host } from '../host/Host.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { ApplicationDirectories } from './ApplicationDirectories.ts';
import { managedDefaultsDirectory } from './managedDefaultsDirectory.ts';

/** The XDG base directories, in which new installations on Linux keep their files. */
export class XdgDirectories extends ApplicationDirectories {
  constructor(host: Host, product: ProductConfiguration) {
    const { env, homeFolder } = host;
    // With `||`, a variable that is set but empty counts as unset, as the XDG standard asks.
    super({
      configuration: resolve(env.XDG_CONFIG_HOME || join(homeFolder, '.config'), product.paths.config),
      data: resolve(env.XDG_DATA_HOME || join(homeFolder, '.local', 'share'), product.paths.config),
      managedDefaults: managedDefaultsDirectory(host, product),
    });
  }
}
