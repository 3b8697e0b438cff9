import { isProxyBypassed } from '../../proxy/isProxyBypassed.ts';
import { type CurrentProxy, proxyUrlFor } from '../../proxy/proxyUrlFor.ts';

const LOOPBACK = 'localhost,127.0.0.0/8,::1';

/** The application's proxy for a cluster. One on this computer is reached without it, whatever the exceptions say. */
export function findClusterProxy(
  proxyService: CurrentProxy,
  { protocol, hostname, port }: URL,
): string | undefined {
  const isHttps = protocol === 'https:';
  // The exceptions can name one.
  const target = { hostname, port: port || (isHttps ? '443' : '80') };
  return isProxyBypassed(LOOPBACK, target) ? undefined : proxyUrlFor(proxyService, isHttps, target);
}
