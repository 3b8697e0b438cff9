/*
 * Runs `takesConnections` against real local servers, some that act as a cluster and some as a
 * tunnel or proxy with nothing behind it.
 */
import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { createServer as createSecureServer, type RequestOptions, type ServerOptions } from 'node:https';
import { createServer, type Server } from 'node:net';
import { KubeConfig } from '@kubernetes/client-node';
import { createCertificate } from '@velkor-desktop/testing/createCertificate';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, test } from 'vitest';
import { takesConnections } from './takesConnections.ts';

// TLS 1.2 makes the server refuse a missing certificate during the handshake, so the client gets
// an alert. With TLS 1.3 the client could finish its handshake first.
test.each<[string, boolean, string, (certificate: ServerOptions) => Server]>([
  ['a cluster that nobody trusts', true, 'https', certificate => createSecureServer(certificate)],
  [
    'a cluster that refuses who has no certificate',
    true,
    'https',
    certificate => createSecureServer({ ...certificate, requestCert: true, maxVersion: 'TLSv1.2' }),
  ],
  ['a cluster without encryption', true, 'http', () => createHttpServer((_, response) => response.end())],
  ['a tunnel that leads nowhere', false, 'https', () => createServer(socket => socket.end())],
  ['a tunnel that waits for the network', false, 'https', () => createServer()],
])('%s can be reached: %s', async (_what, isThere, protocol, create) => {
  const { key, cert } = await createCertificate(await createTemporaryFolder());
  const server = `${protocol}://localhost:${await listen(create({ key, cert }))}`;
  // A reachable cluster gets plenty of time for a slow computer. The silent tunnel uses up its
  // whole second.
  expect(await takesConnections(server, undefined, isThere ? 30_000 : 1000)).toBe(isThere);
});

test('a proxy that never answers is let go', async () => {
  const proxy = createServer();
  const proxyUrl = `http://localhost:${await listen(proxy)}`;
  const server = 'https://cluster.example';
  const config = new KubeConfig();
  config.loadFromClusterAndUser({ name: 'c', server, skipTLSVerify: false, proxyUrl }, { name: 'u' });
  // The client library fills this in, including the agent that goes through the proxy.
  const way: RequestOptions = {};
  await config.applyToHTTPSOptions(way);
  // Listened for before the request starts, or the event could be missed.
  const connection = once(proxy, 'connection');
  expect(await takesConnections(server, way.agent, 1000)).toBe(false);
  const [socket] = await connection;
  // A paused socket doesn't notice its end, so it has to be read from before it can close.
  await expect.poll(() => socket.resume().closed).toBe(true);
});
