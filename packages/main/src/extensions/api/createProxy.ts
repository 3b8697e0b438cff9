/*
 * Lets an extension read and change the application's proxy. State and settings are asked of the
 * proxy service at each call, so that an extension sees changes made after its start.
 */
import type { ProxyNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createProxy(
  _extension: AnalyzedExtension,
  { proxyService }: Pick<ApiServices, 'proxyService'>,
): ProxyNamespace {
  return {
    isEnabled: () => proxyService.isEnabled(),
    getProxySettings: () => proxyService.proxy,
    setProxy: settings => proxyService.setProxy(settings),
    onDidUpdateProxy: proxyService.onDidUpdateProxy,
    onDidStateChange: proxyService.onDidStateChange,
  };
}
