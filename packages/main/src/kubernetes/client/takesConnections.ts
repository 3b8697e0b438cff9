import http from 'node:http';
import https, { type RequestOptions } from 'node:https';
import { TLSSocket } from 'node:tls';
import { raceWithTimeout } from '../../async/raceWithTimeout.ts';

/**
 * Whether the cluster itself can be reached: a proxy or tunnel on this computer takes connections without a network, too.
 * Never fails.
 *
 * @param agent knows the way there
 */
export function takesConnections(
  server: string,
  agent: RequestOptions['agent'],
  timeout: number,
): Promise<boolean> {
  const end = new AbortController();
  const ask = async (): Promise<boolean> => {
    const { promise, resolve } = Promise.withResolvers<boolean>();
    const transport = server.startsWith('http:') ? http : https;
    // A proxy that hasn't answered yet is let go only with a timeout.
    const request = transport.request(server, { agent, timeout, signal: end.signal });
    request.on('socket', socket => socket.on('secureConnect', () => resolve(true)));
    request.on('response', () => resolve(true));
    request.on('error', ({ message }) => {
      const { socket } = request;
      // Its certificate may be one that nobody trusts, and it may refuse who has none.
      const isThere = socket instanceof TLSSocket && (socket.authorizationError || /SSL alert/.test(message));
      resolve(Boolean(isThere));
    });
    request.end();
    return promise;
  };
  return raceWithTimeout(ask, timeout)
    .catch(() => false)
    .finally(() => end.abort());
}
