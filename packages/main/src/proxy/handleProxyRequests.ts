/*
 * Lets pages read and change the proxy by passing their requests on to the proxy service; it keeps
 * no state, so a page gets what the service holds at the moment of asking.
 */
import type { ProxyState } from '@velkor-desktop/core-api';
import { proxy } from '@velkor-desktop/core-api/bridge/proxy';
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { ProxyService } from './ProxyService.ts';

export function handleProxyRequests(requests: PageRequests, proxyService: ProxyService): void {
  requests.answer(proxy, {
    getProxySettings: () => proxyService.proxy,
    updateProxySettings: (settings: ProxySettings) => proxyService.setProxy(settings),
    getProxyState: () => proxyService.getState(),
    setProxyState: (state: ProxyState) => proxyService.setState(state),
  });
}
