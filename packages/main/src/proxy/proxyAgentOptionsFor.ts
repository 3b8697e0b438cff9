import type { RequestOptions } from 'node:http';
import { HttpProxyAgent } from 'http-proxy-agent';
import { HttpsProxyAgent } from 'https-proxy-agent';
import type { RequestTarget } from './isProxyBypassed.ts';
import { type CurrentProxy, proxyUrlFor } from './proxyUrlFor.ts';

/** The options with which the HTTP modules of Node.js send a request through the proxy; none when it goes out directly. */
export function proxyAgentOptionsFor(
  proxyService: CurrentProxy,
  isHttps: boolean,
  target?: RequestTarget,
): Pick<RequestOptions, 'agent'> {
  const address = proxyUrlFor(proxyService, isHttps, target);
  if (!address) return {};
  return { agent: isHttps ? new HttpsProxyAgent(address) : new HttpProxyAgent(address) };
}
