/*
 * Declares the requests that list extensions and change them one at a time, by id. The changes
 * resolve without a value, so new state comes from listing again.
 */
import type { ExtensionInfo } from '../extension-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const extensions = area('extension-loader', {
  listExtensions: request<[], ExtensionInfo[]>(),
  startExtension: request<[id: string], void>(),
  stopExtension: request<[id: string], void>(),
  /** Brings back the bundled extension that this one replaced. */
  removeExtension: request<[id: string], void>(),
  ensureExtensionIsEnabled: request<[id: string], void>(),
  setExtensionAutoUpdate: request<[id: string, enabled: boolean], void>(),
});
