import { connect } from 'node:net';

const DEFAULT_PORTS: Readonly<Record<string, number>> = { 'http:': 80, 'https:': 443 };
const SOCKS_PORT = 1080;

/** Whether a server or a proxy can be reached. Never fails. */
export function takesConnections(address: string, timeout: number): Promise<boolean> {
  const { protocol, hostname, port } = new URL(address);
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const socket = connect({
    host: hostname.replace(/^\[(.*)\]$/, '$1'),
    port: Number(port) || (DEFAULT_PORTS[protocol] ?? SOCKS_PORT),
  });
  socket.on('connect', () => resolve(true));
  socket.on('error', () => resolve(false));
  socket.setTimeout(timeout, () => resolve(false));
  return promise.finally(() => socket.destroy());
}
