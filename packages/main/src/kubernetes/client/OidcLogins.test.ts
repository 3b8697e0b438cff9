/*
 * Checks how logins from an identity provider are renewed, against small local HTTP servers that
 * play the provider. The first test runs a whole client with two clusters and a kubeconfig on
 * disk, while the others call `getToken` directly. No provider is shared between tests, so its
 * count of renewals starts at 0 and shows how often it was really asked.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { text } from 'node:stream/consumers';
import { eventually } from '@velkor-desktop/testing/eventually';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, test } from 'vitest';
import { parse, stringify } from 'yaml';
import { createTestKubernetesClient } from '../../testing/cluster/createTestKubernetesClient.ts';
import { OidcLogins } from './OidcLogins.ts';

/** An identity provider whose refresh tokens work once. */
async function startProvider(createToken: () => string) {
  const valid = new Set(['first']);
  const provider = { url: '', renewals: 0 };
  const server = createServer(async (request, response) => {
    response.setHeader('content-type', 'application/json');
    if (request.url === '/.well-known/openid-configuration') {
      response.end(JSON.stringify({ issuer: provider.url, token_endpoint: `${provider.url}/token` }));
      return;
    }
    const form = new URLSearchParams(await text(request));
    // Cuts off `Basic `. The discovery answer above names no ways to authenticate, so `renew`
    // falls back to this one.
    const login = Buffer.from(request.headers.authorization?.slice(6) ?? '', 'base64').toString();
    // `delete` checks and uses up the token in one step: a second request with `first` gets the
    // 400.
    if (login !== 'desktop:hidden' || !valid.delete(form.get('refresh_token') ?? '')) {
      response.writeHead(400).end('{"error":"invalid_grant","error_description":"The session has ended"}');
      return;
    }
    const next = `next-${++provider.renewals}`;
    valid.add(next);
    const tokens = { access_token: 'x', token_type: 'bearer', id_token: createToken(), refresh_token: next };
    response.end(JSON.stringify(tokens));
  });
  provider.url = `http://localhost:${await listen(server)}`;
  return provider;
}

const now = Math.floor(Date.now() / 1000);
const encode = (value: object): string => Buffer.from(JSON.stringify(value)).toString('base64url');
/**
 * The signature is just `x`, as `getToken` reads only the payload. `iss` and `aud` still have to
 * fit the provider and the client.
 */
const createToken = (issuer: string, end: number): string =>
  `${encode({ alg: 'RS256' })}.${encode({ iss: issuer, aud: 'desktop', sub: 'me', iat: now, exp: end })}.x`;

const configure = (issuer: string, token: string) => ({
  'idp-issuer-url': issuer,
  'client-id': 'desktop',
  'client-secret': 'hidden',
  'id-token': token,
  'refresh-token': 'first',
});

test('a login that has run out is renewed once for all clusters, and kubectl gets it, too', async () => {
  const { client, clusters, kubeconfig } = await createTestKubernetesClient({ a: {}, b: {} });
  const provider = await startProvider(() => createToken(provider.url, now + 3600));
  // It ran out a minute ago, so `getToken` renews it without waiting for a cluster to refuse it.
  const config = configure(provider.url, createToken(provider.url, now - 60));
  const content = parse(await readFile(kubeconfig, 'utf-8'));
  content.users = [{ name: 'me', user: { 'auth-provider': { name: 'oidc', config } } }];
  for (const { context } of content.contexts) context.user = 'me';
  await writeFile(kubeconfig, `# mine\n${stringify(content)}`);
  // The same string that the provider will give, as both are made from the same `now`.
  for (const cluster of Object.values(clusters)) cluster.expireToken(createToken(provider.url, now + 3600));

  await client.refresh();
  const apply = (context: string) =>
    client.manifests.applyResourcesFromYAML(context, 'kind: ConfigMap\nmetadata: {name: x}');
  expect(await Promise.all([apply('a'), apply('b')])).toHaveLength(2);
  // Both contexts share one user, and `first` works once: the second request has to wait for the
  // renewal of the first.
  expect(provider.renewals).toBe(1);
  // `getToken` only fires an event and doesn't wait for the file, so the requests can be done
  // before it is written.
  await eventually(async () => {
    const saved = await readFile(kubeconfig, 'utf-8');
    expect(saved).toMatch(/^# mine\n.*refresh-token: next-1\n/s);
  });
});

test('a provider that gives the same token again is asked each time that the cluster refuses it', async () => {
  const provider = await startProvider(() => token);
  const token = createToken(provider.url, now + 3600);
  const logins = new OidcLogins();
  const user = { name: 'me', authProvider: { name: 'oidc', config: configure(provider.url, token) } };
  // The refresh token changes though the ID token doesn't: round 2 follows the renewal of `first`
  // to `next-1`, finds none for that, and asks again.
  for (const renewals of [1, 2, 3]) {
    expect(await logins.getToken(user, token)).toBe(token);
    expect(provider.renewals).toBe(renewals);
  }
});

test('each user gets the own token, also where none of them has had one yet', async () => {
  const logins = new OidcLogins();
  const users = ['me', 'you'].map(async name => {
    const provider = await startProvider(() => token);
    const token = `${createToken(provider.url, now + 3600)}-${name}`;
    // Both users start with the same tokens and client, so only the issuer's port keeps their
    // renewals apart.
    const config = configure(provider.url, '');
    expect(await logins.getToken({ name, authProvider: { name: 'oidc', config } })).toBe(token);
  });
  await Promise.all(users);
});
