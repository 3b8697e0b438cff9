import { join, resolve } from 'node:path';
import { inject, injectable } from 'inversify';
import { Host } from '../host/Host.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { ApplicationDirectories } from './ApplicationDirectories.ts';
import { managedDefaultsDirectory } from './managedDefaultsDirectory.ts';

/** The XDG base directories, in which new installations on Linux keep their files. */
@injectable()
export class XdgDirectories extends ApplicationDirectories {
  constructor(@inject(Host) host: Host, @inject(ProductConfiguration) product: ProductConfiguration) {
    const { env, homeFolder } = host;
    super({
      configuration: resolve(env.XDG_CONFIG_HOME || join(homeFolder, '.config'), product.paths.config),
      data: resolve(env.XDG_DATA_HOME || join(homeFolder, '.local', 'share'), product.paths.config),
      managedDefaults: managedDefaultsDirectory(host, product),
    });
  }
}
