import type { ReleaseNotesInfo } from '../release-notes.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const application = area('app', {
  getVelkorDesktopVersion: request<[], string>('getVersion'),
  /** Shows the updater's dialog. */
  updateVelkorDesktop: request<[], void>('update'),
  velkorDesktopUpdateAvailable: request<[], boolean>('update-available'),
  velkorDesktopGetReleaseNotes: request<[], ReleaseNotesInfo>('get-release-notes'),

  getTitleBarText: request<[], string>(),
  /** The address of the source repository. */
  getAppRepository: request<[], string>(),
  getUrlProtocol: request<[], string>('product:getUrlProtocol'),
  /** The group of the API in which clusters with the Harvik platform have routes. */
  getKubernetesRoutesGroup: request<[], string>('product:getKubernetesRoutesGroup'),
  getExtensionDevelopmentDocsLink: request<[], string>(
    'extension-development:getExtensionDevelopmentDocsLink',
  ),

  /** Every service can be asked. */
  extensionSystemIsReady: request<[], boolean>('extension-system:isReady'),
  /** All extensions have been started, or have failed to. */
  extensionSystemIsExtensionsStarted: request<[], boolean>('extension-system:isExtensionsStarted'),
  /** The page's frame is there: what it shows on request, such as questions, would have been lost before. */
  pageIsListening: request<[], void>('extension-system:pageIsListening'),
});
