/*
 * Wraps `get` and `request` of an HTTP module so that they use the proxy that is current at the
 * time of each call. While it is enabled, the arguments are first merged into one options object,
 * to which an agent for the proxy is then added. Calls that use a local socket, or are made while
 * the proxy is disabled, reach the module with their arguments unchanged.
 */
import type http from 'node:http';
import type { ClientRequest, IncomingMessage, RequestOptions } from 'node:http';
import https from 'node:https';
import { urlToHttpOptions } from 'node:url';
import { proxyAgentOptionsFor } from './proxyAgentOptionsFor.ts';
import type { CurrentProxy } from './proxyUrlFor.ts';

type HttpModule = typeof http | typeof https;
type ResponseListener = (response: IncomingMessage) => void;
type RequestArguments = [
  first: string | URL | RequestOptions,
  second?: RequestOptions | ResponseListener,
  third?: ResponseListener,
];
type Send = (...args: RequestArguments) => ClientRequest;

/** Gives the module's functions in a form that sends requests through the current proxy. */
export function wrapHttpModule(module: HttpModule, proxyService: CurrentProxy): { get: Send; request: Send } {
  const wrap =
    (name: 'get' | 'request'): Send =>
    (...args) => {
      if (proxyService.isEnabled()) {
        const { options, callback } = sortArguments(args);
        // A local socket or named pipe has no use for a proxy.
        if (!options.socketPath) return module[name](throughProxy(options, module, proxyService), callback);
      }
      return Reflect.apply(module[name], module, args);
    };
  return { get: wrap('get'), request: wrap('request') };
}

function sortArguments([first, second, third]: RequestArguments): {
  options: RequestOptions;
  callback?: ResponseListener;
} {
  const callback = typeof second === 'function' ? second : third;
  const given = typeof second === 'function' ? undefined : second;
  if (typeof first !== 'string' && !(first instanceof URL)) return { options: { ...first }, callback };
  const { auth, ...address } = urlToHttpOptions(new URL(first));
  // Options outweigh the parts of the URL, except that a login in the URL wins over `auth` in the
  // options.
  return { options: { ...address, ...given, ...(auth && { auth }) }, callback };
}

function throughProxy(
  options: RequestOptions,
  module: HttpModule,
  proxyService: CurrentProxy,
): RequestOptions {
  const { agent, port } = options;
  if (agent === true) throw new Error('Unexpected agent option: true');
  const hostname = options.hostname || options.host || 'localhost';
  const protocol = options.protocol ?? (module === https ? 'https:' : 'http:');
  // The bypass check compares ports as text, as `URL` has them: 8080 becomes `'8080'`, and a
  // missing port becomes empty.
  const target = { hostname, port: String(port ?? '') };
  const proxied = proxyAgentOptionsFor(proxyService, protocol === 'https:', target);
  // The caller's own agent may hold the certificates with which the target knows the caller.
  const own = proxied.agent && agent instanceof https.Agent ? agent.options : {};
  // Later entries win: the proxy's agent replaces the caller's, whose options only fill gaps. For
  // a bypassed target `proxied` is empty, and the caller's agent stays.
  return { ...own, ...options, ...proxied };
}
