import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { refusePlaceholder } from '@velkor-desktop/core-api/refusePlaceholder';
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

  const send: Fetch = async (input, init) => {
    const url = URL.parse(input instanceof Request ? input.url : String(input));
    if (url) refusePlaceholder(url.href);
    // A transport that the caller has chosen stays; an address that is none fails as it always does.
    if (init?.dispatcher || !url) return fetch(input, init);
    const isHttps = url.protocol === 'https:';
    if (isHttps) await certificates.init();
    const address = proxyUrlFor(proxyService, isHttps, url);
    const proxied: NodeRequestInit = { ...init, dispatcher: address ? await agentFor(address) : undefined };
    return fetch(input, proxied);
  };
  return (input, init) =>
    send(input, init).catch((error: unknown) => {
      throw explainRefusal(error);
    });
}

/** When a proxy doesn't lead on to the target, the failure only says that the request was cancelled. */
function explainRefusal(error: unknown): unknown {
  const cancelled = error instanceof Error ? error.cause : undefined;
  const refusal = cancelled instanceof Error ? cancelled.cause : undefined;
  const [, status] = /^Proxy response \((\d+)\)/.exec(messageOf(refusal)) ?? [];
  if (!status) return error;
  const reason =
    status === '407'
      ? 'The proxy asks for a login. Its address can hold one: http://name:password@host:port'
      : `The proxy refuses the connection with status ${status}`;
  return new TypeError(messageOf(error), { cause: new Error(reason, { cause: refusal }) });
}
