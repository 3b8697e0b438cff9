/*
 * Sends real requests through the proxied `fetch` and the wrapped HTTP modules, and checks which
 * of them reach a proxy on this machine. Each test starts its own proxy where it needs one, and
 * that proxy records the requests it gets in `asked`. The list shows the route: an entry means
 * that the proxy was used, and an empty list means that requests went out directly or failed
 * before sending. Names under `.test` are reserved and lead to no server, so a direct request to
 * one fails.
 */
import http, { type IncomingMessage } from 'node:http';
import { inspect } from 'node:util';
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import { listen } from '@velkor-desktop/testing/listen';
import { Agent } from 'undici';
import { expect, test } from 'vitest';
import { product } from '../product/product.ts';
import { createHttpModuleOverrides } from './createHttpModuleOverrides.ts';
import { createProxiedFetch } from './createProxiedFetch.ts';

/** A proxy that answers plain requests itself, refuses tunnels, and keeps what it was asked. */
async function startProxy() {
  const asked: string[] = [];
  const server = http.createServer((request, response) => {
    // For a plain request, a proxy gets the whole address in the request line, so `request.url`
    // includes the host. `trim` removes the space that is left when there is no login.
    asked.push(`${request.method} ${request.url} ${request.headers['proxy-authorization'] ?? ''}`.trim());
    response.end('from the proxy');
  });
  // Node.js reports CONNECT through this event and not through the request handler, so tunnels
  // need a record of their own.
  server.on('connect', (request, socket) => {
    asked.push(`${request.method} ${request.url}`);
    socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
  });
  const address = `http://127.0.0.1:${await listen(server)}`;
  return { asked, address, ...follow({ httpProxy: address, httpsProxy: address, noProxy: 'direct.test' }) };
}

/**
 * Provides just the two members that the proxy code reads from the service; without settings, the
 * proxy also counts as disabled.
 */
const follow = (proxy: ProxySettings | undefined) => ({
  service: { proxy, isEnabled: () => proxy !== undefined },
});

const certificates = { init: async () => {} };

test('fetch goes through the proxy, with a login if it has one', async () => {
  const { asked, address } = await startProxy();
  // The two addresses differ on purpose: the one for HTTP carries a login, and the one for HTTPS
  // lacks its scheme, which has to be added before use.
  const { service } = follow({
    httpProxy: address.replace('//', '//me:secret@'),
    httpsProxy: new URL(address).host,
  });
  const fetch = createProxiedFetch(globalThis.fetch, service, certificates);
  const response = await fetch('http://example.test/a?b');
  await expect(response.text()).resolves.toBe('from the proxy');
  await expect(fetch(new Request('https://example.test/'))).rejects.toMatchObject({
    cause: { message: 'The proxy refuses the connection with status 403' },
  });
  expect(asked).toEqual([
    `GET http://example.test/a?b Basic ${btoa('me:secret')}`,
    'CONNECT example.test:443',
  ]);
});

test('a failure for an invalid address of the proxy, which may be logged, lacks the login', async () => {
  // The slash ends the host part early, which leaves `sec` as the port, so the address can't be
  // parsed.
  const { service } = follow({ httpProxy: 'http://me:sec/ret@proxy:3128' });
  const failures = [
    createProxiedFetch(globalThis.fetch, service, certificates)('http://example.test/'),
    (async () => createHttpModuleOverrides(service).http.get('http://example.test/'))(),
  ];
  for (const failure of failures) {
    const error = await failure.catch((reason: unknown) => reason);
    // `inspect` also prints the stack and any cause. With the `s` flag, the lookahead searches all
    // lines after the message for the password.
    expect(inspect(error)).toMatch(/^Error: The proxy's address is invalid(?!.*sec\/ret)/s);
  }
});

test('fetch asks nobody where the build has only a placeholder', async () => {
  const { asked, service } = await startProxy();
  const fetch = createProxiedFetch(globalThis.fetch, service, certificates);
  for (const address of [product.website, product.repository, product.catalog.default]) {
    await expect(fetch(address)).rejects.toThrow('is a placeholder');
  }
  await fetch('http://notvelkor.example/');
  // The single entry also proves that none of the three addresses above got as far as the proxy.
  expect(asked).toEqual(['GET http://notvelkor.example/']);
});

test("fetch leaves alone what the proxy isn't for", async () => {
  const { asked, service } = await startProxy();
  const server = http.createServer((_, response) => response.end('direct'));
  const target = `http://127.0.0.1:${await listen(server)}`;
  const fetch = createProxiedFetch(globalThis.fetch, service, certificates);
  // `direct.test` is in the proxy's `noProxy` list, so the request is tried directly and fails for
  // want of a server.
  await expect(fetch('http://direct.test/')).rejects.toThrow('fetch failed');
  // A dispatcher that the caller has chosen takes precedence over the proxy.
  const chosen = fetch('http://example.test/', { dispatcher: new Agent() });
  await expect(chosen).rejects.toThrow('fetch failed');
  // The target is a loopback address, which goes out directly although `noProxy` doesn't name it.
  const local = await fetch(target);
  await expect(local.text()).resolves.toBe('direct');
  await expect(fetch('no address')).rejects.toThrow('Failed to parse URL');
  expect(asked).toEqual([]);

  const { service: none } = follow(undefined);
  const direct = await createProxiedFetch(globalThis.fetch, none, certificates)(target);
  await expect(direct.text()).resolves.toBe('direct');
});

type Get = ReturnType<typeof createHttpModuleOverrides>['http']['get'];

/** The body, or the failure's message. */
const read = (get: Get, ...args: Parameters<Get>): Promise<string> =>
  new Promise(resolve => {
    const onResponse = async (response: IncomingMessage) => {
      const chunks = await response.setEncoding('utf8').toArray();
      resolve(chunks.join(''));
    };
    // An object in second place selects the form with three arguments; otherwise the callback
    // itself comes second.
    const [first, second] = args;
    const request = typeof second === 'object' ? get(first, second, onResponse) : get(first, onResponse);
    request.on('error', error => resolve(error.message));
  });

test("extensions' requests go through the proxy, in whatever form they are made", async () => {
  const { asked, service } = await startProxy();
  const modules = createHttpModuleOverrides(service);
  await expect(read(modules.http.get, 'http://a.test/x')).resolves.toBe('from the proxy');
  // The options outweigh the URL: `/z` replaces `/x?y`, while the host and port 8080 remain.
  await read(modules.http.get, new URL('http://b.test:8080/x?y'), { method: 'POST', path: '/z' });
  await read(modules.http.get, { hostname: 'c.test', path: '/x' });
  // Without a protocol, the module says which one is meant.
  await read(modules.https.get, { hostname: 'd.test' });
  await read(modules.https.get, 'https://e.test/');
  // The proxy refuses both tunnels, so the results of those calls are ignored and only the record
  // counts.
  expect(asked).toEqual([
    'GET http://a.test/x',
    'POST http://b.test:8080/z',
    'GET http://c.test/x',
    'CONNECT d.test:443',
    'CONNECT e.test:443',
  ]);
  // The error comes from the call itself, before a request exists, so no promise is involved.
  expect(() => modules.http.get({ hostname: 'f.test', agent: true })).toThrow(
    'Unexpected agent option: true',
  );
});

test("extensions' requests to this machine don't", async () => {
  const { asked, service } = await startProxy();
  // The server answers with the login it received, which shows that the one in the URL survives
  // the wrapper.
  const server = http.createServer((request, response) => response.end(request.headers.authorization));
  const target = `http://127.0.0.1:${await listen(server)}`;
  const { http: proxied } = createHttpModuleOverrides(service);
  const url = target.replace('//', '//me:secret@');
  await expect(read(proxied.get, url)).resolves.toBe(`Basic ${btoa('me:secret')}`);
  // `ENOENT` comes from opening the socket's path, so the request did go to the socket.
  await expect(read(proxied.get, { socketPath: '/nonexistent/socket', path: '/' })).resolves.toContain(
    'ENOENT',
  );
  await expect(read(proxied.get, 'http://direct.test/')).resolves.toContain('direct.test');
  expect(asked).toEqual([]);
});
