/*
 * Declares requests for the catalog's extensions, its refresh and one extension's readme. The
 * refresh itself returns no extensions, only its completion.
 */
import type { CatalogExtension } from '../catalog-extension.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const extensionCatalog = area('catalog', {
  getCatalogExtensions: request<[], CatalogExtension[]>('getExtensions'),
  refreshCatalogExtensions: request<[], void>('refreshExtensions'),
  /** Markdown. */
  fetchCatalogReadme: request<[extensionId: string], string>('fetchReadme'),
});
