import { area } from './area.ts';
import { request } from './operation.ts';

export const extensionUpdates = area('extension-updater', {
  /** The image holds the new version. A failure shows on the update's task. */
  updateExtension: request<[id: string, ociUri: string], void>(),
});
