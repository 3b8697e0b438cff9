/*
 * Picks one of the two folder layouts for this host and builds it.
 */
import type { Host } from '../host/Host.ts';
import type { ProductConfiguration } from '../product/ProductConfiguration.ts';
import type { Directories } from './Directories.ts';
import { DirectoriesSelector } from './DirectoriesSelector.ts';
import { LegacyDirectories } from './LegacyDirectories.ts';
import { XdgDirectories } from './XdgDirectories.ts';

/** The application's folders, in the layout that this machine has. */
export function createDirectories(host: Host, product: ProductConfiguration): Directories {
  // Both classes take the same constructor arguments, so the choice is between classes, and only
  // the chosen constructor runs; that of LegacyDirectories creates its folder.
  const Layout = new DirectoriesSelector(host).shouldUseXDGDirectories() ? XdgDirectories : LegacyDirectories;
  return new Layout(host, product);
}
