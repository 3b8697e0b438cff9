import { readFile } from 'node:fs/promises';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { LoginTokens, RenewedLogin } from '@velkor-desktop/system/kubeconfig/KubeconfigEditor';
import type { ClientAuth, CustomFetch } from 'openid-client';
import type { Dispatcher } from 'undici';
import { z } from 'zod';
import type { KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';

const text = z.string().default('');

const oidcProvider = z.object({
  name: z.literal('oidc'),
  config: z.object({
    'idp-issuer-url': text,
    'client-id': text,
    'client-secret': text,
    'id-token': text,
    'refresh-token': text,
    'idp-certificate-authority': text,
    'idp-certificate-authority-data': text,
  }),
});

type OidcConfig = z.infer<typeof oidcProvider>['config'];

/** A request takes its time, too. */
const LEEWAY = 10_000;

/** Knows the tokens of users who log in through an identity provider, and renews them when they have run out. */
export class OidcLogins {
  /** By the tokens that were replaced: what renews them may work only once, whoever needs new ones. */
  readonly #renewals = new Map<string, Promise<LoginTokens>>();
  /** When tokens run out by the clock of this computer, which may differ from the provider's. */
  readonly #ends = new Map<string, number>();
  readonly #onDidRenew = new EventEmitter<RenewedLogin>();
  readonly onDidRenew = this.#onDidRenew.event;

  /** Nothing for users who log in in another way. A token that a cluster has refused has run out, too. */
  async getToken({ name, authProvider }: KubeconfigUser, refused?: string): Promise<string | undefined> {
    const config = oidcProvider.safeParse(authProvider).data?.config;
    if (!config) return undefined;
    // Two users can have the same token: none.
    const keyOf = ({ idToken, refreshToken }: LoginTokens): string =>
      JSON.stringify([config['idp-issuer-url'], config['client-id'], idToken, refreshToken]);
    let tokens: LoginTokens = { idToken: config['id-token'], refreshToken: config['refresh-token'] };
    for (let next = this.#renewals.get(keyOf(tokens)); next; ) {
      const former = keyOf(tokens);
      tokens = await next;
      // Some providers give the same tokens until they run out.
      next = keyOf(tokens) === former ? undefined : this.#renewals.get(keyOf(tokens));
    }
    const { idToken, refreshToken } = tokens;
    const end = this.#ends.get(idToken) ?? readTimes(idToken).exp * 1000;
    const isGood = idToken && idToken !== refused && Date.now() + LEEWAY < end;
    // Without a way to renew it, the cluster says what is wrong.
    if (isGood || !refreshToken) return idToken;
    const renewal = renew(config, refreshToken);
    this.#renewals.set(keyOf(tokens), renewal);
    try {
      const renewed = await renewal;
      const { exp, iat } = readTimes(renewed.idToken);
      this.#ends.set(renewed.idToken, Date.now() + (exp - iat) * 1000);
      this.#onDidRenew.fire({ user: name, former: tokens, ...renewed });
      return renewed.idToken;
    } catch (error: unknown) {
      this.#renewals.delete(keyOf(tokens));
      throw error;
    }
  }
}

/** In seconds. What doesn't tell them never runs out. */
function readTimes(idToken: string): { exp: number; iat: number } {
  try {
    const [, payload = ''] = idToken.split('.');
    return z
      .object({ exp: z.number(), iat: z.number().default(0) })
      .parse(JSON.parse(Buffer.from(payload, 'base64url').toString()));
  } catch {
    return { exp: Number.POSITIVE_INFINITY, iat: 0 };
  }
}

async function renew(config: OidcConfig, refreshToken: string): Promise<LoginTokens> {
  const oidc = await import('openid-client');
  const issuer = new URL(config['idp-issuer-url']);
  const secret = config['client-secret'];
  const logIn: ClientAuth = (server, ...request) => {
    const ways = server.token_endpoint_auth_methods_supported ?? ['client_secret_basic'];
    const isBasic = ways.includes('client_secret_basic');
    (isBasic ? oidc.ClientSecretBasic(secret) : oidc.ClientSecretPost(secret))(server, ...request);
  };
  const customFetch = await createFetch(config);
  const provider = await oidc.discovery(
    issuer,
    config['client-id'],
    undefined,
    secret ? logIn : oidc.None(),
    {
      ...(customFetch && { [oidc.customFetch]: customFetch }),
      execute: issuer.protocol === 'http:' ? [oidc.allowInsecureRequests] : [],
    },
  );
  try {
    const answer = await oidc.refreshTokenGrant(provider, refreshToken);
    if (!answer.id_token) throw new Error('It gave no new token.');
    return { idToken: answer.id_token, refreshToken: answer.refresh_token ?? refreshToken };
  } catch (error: unknown) {
    const reason =
      error instanceof oidc.ResponseBodyError ? (error.error_description ?? error.error) : undefined;
    throw reason ? new Error(`${issuer} refuses to renew the login: ${reason}`) : error;
  }
}

/** For a provider with a certificate of its own. */
async function createFetch(config: OidcConfig): Promise<CustomFetch | undefined> {
  const data = config['idp-certificate-authority-data'];
  const path = config['idp-certificate-authority'];
  if (!data && !path) return undefined;
  const { Agent } = await import('undici');
  const dispatcher = new Agent({
    connect: { ca: data ? Buffer.from(data, 'base64') : await readFile(path) },
  });
  return (url, { body, ...options }) => {
    // It is asked with forms only.
    const form = body instanceof URLSearchParams ? body : undefined;
    const request: RequestInit & { dispatcher: Dispatcher } = { ...options, body: form, dispatcher };
    return fetch(url, request);
  };
}
