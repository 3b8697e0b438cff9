import { ProxyState } from '@velkor-desktop/core-api';
import type { Host } from '../../host/Host.ts';
import type { ProxyService } from '../../proxy/ProxyService.ts';
import { type CurrentProxy, proxyUrlFor } from '../../proxy/proxyUrlFor.ts';

/** The proxy, and who has chosen it. */
export type ChosenProxy = CurrentProxy & Pick<ProxyService, 'getState'>;

/** The application's proxy for a cluster. */
export function findClusterProxy(
  proxyService: ChosenProxy,
  { env }: Pick<Host, 'env'>,
  { protocol, hostname, port }: URL,
): string | undefined {
  const isHttps = protocol === 'https:';
  // The exceptions can name one.
  const target = { hostname, port: port || (isHttps ? '443' : '80') };
  const isSystems = proxyService.getState() === ProxyState.PROXY_SYSTEM;
  return proxyUrlFor(isSystems ? complete(proxyService, env) : proxyService, isHttps, target);
}

/** As `kubectl`, which also reads the names in small letters. */
function complete({ proxy }: CurrentProxy, env: Host['env']): CurrentProxy {
  return {
    proxy: {
      httpProxy: proxy?.httpProxy || env.http_proxy,
      httpsProxy: proxy?.httpsProxy || env.https_proxy,
      noProxy: proxy?.noProxy || env.no_proxy,
    },
    isEnabled: () => true,
  };
}
