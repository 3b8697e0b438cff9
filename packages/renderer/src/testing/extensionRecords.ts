/*
 * Builds full extension records for tests, one as installed and one as in the catalog. The given
 * fields are spread last, so they replace defaults whole, nested ones too. Both derive the id in
 * the same way, so records made with the same name belong together.
 */
import type { CatalogExtension } from '@velkor-desktop/core-api/catalog-extension';
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';

export function extensionInfo(name: string, fields: Partial<ExtensionInfo> = {}): ExtensionInfo {
  return {
    id: `acme.${name}`,
    name,
    displayName: name,
    description: '',
    version: '1.0.0',
    publisher: 'acme',
    state: 'started',
    path: `/extensions/${name}`,
    removable: true,
    devMode: false,
    bundled: false,
    autoUpdateDisabled: false,
    readme: '',
    ...fields,
  };
}

/**
 * Has a preview, 2.0.0, listed before the release 1.0.0. Passing versions replaces both.
 */
export function catalogExtension(
  extensionName: string,
  fields: Partial<CatalogExtension> = {},
): CatalogExtension {
  // Both versions share this one array and date.
  const version = { ociUri: `ghcr.io/${extensionName}`, files: [], lastUpdated: new Date(0) };
  return {
    id: `acme.${extensionName}`,
    publisherName: 'acme',
    publisherDisplayName: 'Acme',
    categories: ['Kubernetes'],
    keywords: ['Cluster Tools'],
    unlisted: false,
    extensionName,
    shortDescription: 'Makes clusters',
    displayName: extensionName,
    versions: [
      { ...version, version: '2.0.0', preview: true },
      { ...version, version: '1.0.0', preview: false },
    ],
    ...fields,
  };
}
