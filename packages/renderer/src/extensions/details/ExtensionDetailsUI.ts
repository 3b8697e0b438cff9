import type { CatalogExtension } from '@velkor-desktop/core-api/catalog-extension';
import type { ExtensionInfo, ExtensionState } from '@velkor-desktop/core-api/extension-info';
import { latestVersion } from '../catalog/latestVersion.ts';
import type { CombinedExtensionInfoUI } from '../installed/CombinedExtensionInfoUI.ts';

type InstalledFields = 'overrides' | 'icon' | 'error' | 'repository' | 'homepage';

/** What the page of one extension shows, whether it is installed or only in the catalog. */
export interface ExtensionDetailsUI
  extends Pick<ExtensionInfo, InstalledFields | 'removable' | 'devMode' | 'bundled' | 'name'> {
  id: string;
  displayName: string;
  description: string;
  type: 'kx' | 'dd';
  state: ExtensionState | 'downloadable';
  /** The address of a picture, of an extension that isn't installed. */
  iconRef?: string;
  /** The text itself, or where it is to be had. */
  readme: { content?: string; uri?: string };
  installedExtension?: CombinedExtensionInfoUI;
  releaseDate: string;
  publisherDisplayName: string;
  categories: string[];
  version: string;
  fetchLink: string;
  fetchVersion: string;
  fetchable: boolean;
}

/** Nothing when the extension is neither installed nor in the catalog. */
export function extractExtensionDetail(
  catalog: readonly CatalogExtension[],
  installed: readonly CombinedExtensionInfoUI[],
  id: string,
): ExtensionDetailsUI | undefined {
  const installedExtension = installed.find(extension => extension.id === id);
  const offered = catalog.find(extension => extension.id === id);
  const latest = offered && latestVersion(offered);
  const version = installedExtension?.version || latest?.version;
  const fileOf = (type: string): string | undefined =>
    latest?.files.find(({ assetType }) => assetType.toLowerCase() === type)?.data;
  const common = {
    id,
    releaseDate: latest ? latest.lastUpdated.toISOString().slice(0, 10) : 'N/A',
    publisherDisplayName: offered?.publisherDisplayName ?? 'N/A',
    categories: offered?.categories ?? [],
    version: version ? `v${version}` : '',
    fetchLink: latest?.ociUri ?? '',
    fetchVersion: latest?.version ?? '',
    fetchable: Boolean(latest?.ociUri),
  };
  if (installedExtension) {
    const { readme, removable, devMode, ...info } = installedExtension;
    return {
      ...info,
      ...common,
      removable,
      devMode,
      readme: { content: readme },
      installedExtension,
      publisherDisplayName: removable || devMode ? common.publisherDisplayName : 'Pre-installed',
    };
  }
  if (!offered) return undefined;
  return {
    ...common,
    displayName: offered.displayName,
    description: offered.shortDescription,
    type: 'kx',
    removable: true,
    devMode: false,
    bundled: false,
    state: 'downloadable',
    iconRef: fileOf('icon'),
    name: offered.extensionName,
    readme: { uri: fileOf('readme') },
  };
}
