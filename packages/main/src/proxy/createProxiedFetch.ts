import type { Dispatcher } from 'undici';
import type { Certificates } from '../certificates/Certificates.ts';
import { type CurrentProxy, proxyUrlFor } from './proxyUrlFor.ts';

/** In Node.js a request can also say by what transport it goes. */
type NodeRequestInit = RequestInit & { dispatcher?: Dispatcher };
type Fetch = (input: string | URL | Request, init?: NodeRequestInit) => Promise<Response>;

/** Makes a fetch function that sends its requests through the current proxy, and trusts what the system trusts. */
export function createProxiedFetch(
  fetch: Fetch,
  proxyService: CurrentProxy,
  certificates: Pick<Certificates, 'init'>,
): Fetch {
  const agents = new Map<string, Promise<Dispatcher>>();
  const createAgent = async (uri: string): Promise<Dispatcher> => {
    // Large, and needed by few.
    const { ProxyAgent } = await import('undici');
    return new ProxyAgent({ uri, proxyTunnel: false });
  };
  const agentFor = (address: string): Promise<Dispatcher> => {
    const agent = agents.get(address) ?? createAgent(address);
    agents.set(address, agent);
    return agent;
  };

  return async (input, init) => {
    const url = URL.parse(input instanceof Request ? input.url : String(input));
    // A transport that the caller has chosen stays; an address that is none fails as it always does.
    if (init?.dispatcher || !url) return fetch(input, init);
    const isHttps = url.protocol === 'https:';
    if (isHttps) await certificates.init();
    const address = proxyUrlFor(proxyService, isHttps, url);
    const proxied: NodeRequestInit = { ...init, dispatcher: address ? await agentFor(address) : undefined };
    return fetch(input, proxied);
  };
}
