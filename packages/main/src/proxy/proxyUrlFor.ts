import { isProxyBypassed, type RequestTarget } from './isProxyBypassed.ts';
import { normalizeProxyUrl } from './normalizeProxyUrl.ts';
import type { ProxyService } from './ProxyService.ts';

/** The proxy as requests need to know it. */
export type CurrentProxy = Pick<ProxyService, 'proxy' | 'isEnabled'>;

/** This computer, also as those name it who create clusters here. */
const LOOPBACK = 'localhost,127.0.0.0/8,::1,0.0.0.0,::,kubernetes.docker.internal';

/** The address of the proxy for a request; nothing when it goes out directly, as to this computer whatever the exceptions say. */
export function proxyUrlFor(
  proxyService: CurrentProxy,
  isHttps: boolean,
  target?: RequestTarget,
): string | undefined {
  const { proxy } = proxyService;
  if (!proxy || !proxyService.isEnabled()) return undefined;
  if (target && [LOOPBACK, proxy.noProxy].some(list => isProxyBypassed(list, target))) return undefined;
  // The environment may give one without its scheme.
  const address = normalizeProxyUrl(isHttps ? proxy.httpsProxy : proxy.httpProxy);
  // Whoever reads it would fail with all of it, and that gets into the log with the password.
  if (address && !URL.canParse(address)) {
    throw new Error(
      "The proxy's address is invalid. Encode special characters in its login: %2F instead of /",
    );
  }
  return address;
}
