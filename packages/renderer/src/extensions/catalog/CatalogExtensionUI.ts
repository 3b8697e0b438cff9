import type { CombinedExtensionInfoUI } from '../installed/CombinedExtensionInfoUI.ts';

/** A card of the catalog. */
export interface CatalogExtensionUI {
  id: string;
  displayName: string;
  isFeatured: boolean;
  /** The image of the latest version. */
  fetchLink?: string;
  fetchVersion?: string;
  fetchable: boolean;
  /** The address of a picture. */
  iconHref?: string;
  publisherDisplayName: string;
  isInstalled: boolean;
  installedExtension?: CombinedExtensionInfoUI;
  installedVersion?: string;
  shortDescription: string;
  categories: string[];
  keywords: string[];
}
