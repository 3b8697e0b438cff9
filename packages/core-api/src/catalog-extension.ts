/** An extension that the remote catalog offers. */
export interface CatalogExtension {
  /** The publisher's name, a dot and the extension's. */
  id: string;
  publisherName: string;
  publisherDisplayName: string;
  categories: string[];
  keywords: string[];
  /** Not shown among the others. */
  unlisted: boolean;
  extensionName: string;
  shortDescription: string;
  displayName: string;
  /** Those that this application can run, the newest first. */
  versions: CatalogExtensionVersion[];
}

export interface CatalogExtensionVersion {
  version: string;
  /** The versions of the extension API that it needs. */
  velkorDesktopVersion?: string;
  preview: boolean;
  ociUri: string;
  files: CatalogExtensionFile[];
  lastUpdated: Date;
}

export interface CatalogExtensionFile {
  /** What the file is, such as `README`, in any case. */
  assetType: string;
  /** The file's address. */
  data: string;
}
