import { buffer } from 'node:stream/consumers';
import type { RegistryAuthConfig } from '@velkor-desktop/api';
import { ANSWER_TIME_LIMIT } from '@velkor-desktop/core-api/askProgram';
import { SizeLimit } from '@velkor-desktop/system/SizeLimit';
import type { Dispatcher } from 'undici';
import { z } from 'zod';
import { causeOf } from '../errors/causeOf.ts';
import { type CurrentProxy, proxyUrlFor } from '../proxy/proxyUrlFor.ts';
import { DEFAULT_REGISTRY_API_HOST, isDockerHub } from './dockerHub.ts';
import { extractImageDataFromImageName, type ImageReferenceParts } from './ImageReferenceParts.ts';

/** How a registry wants its clients to log in. */
export interface RegistryAuthInfo {
  /** Where a token is to be had; for a login with each request the registry itself. */
  authUrl: string;
  /** `bearer`, `basic` or what else the registry asks for. */
  scheme: string;
}

/** An image in its registry, with the token that opens it. */
export interface ImageAccess {
  parts: ImageReferenceParts;
  token: string;
  /** For all that is read of it but its layers. */
  limit: SizeLimit;
}

interface RequestOptions {
  headers?: Record<string, string>;
  /** For answers that may take their time. */
  signal?: AbortSignal;
  /** The registry's certificate isn't verified. */
  insecure?: boolean;
}

/** In bytes, unpacked: for all answers to one question. */
const LARGEST_ANSWER = 10_000_000;

const CHALLENGE = /^(Bearer|Basic|BASIC) realm="([^"]*)"(?:,service="([^"]*)")?(?:,scope="([^"]*)")?/;
const LOCATION = /^(https?:\/\/)?([\p{L}\d_.-]+|\[[\da-f:]+\])(:\d{1,5})?(\/[^\s?#]*)?$/iu;

const TokenSchema = z.object({ token: z.string().optional(), access_token: z.string().optional() });

/** Logs in to image registries. */
export class RegistryClient {
  constructor(
    private readonly credentials: { getAuthconfigForServer(server: string): RegistryAuthConfig | undefined },
    private readonly proxy: CurrentProxy,
  ) {}

  /** Fails with what the user should know when the registry doesn't take the credentials. */
  async checkCredentials(
    serverUrl: string,
    username: string,
    password: string,
    insecure?: boolean,
  ): Promise<void> {
    if (!LOCATION.test(serverUrl)) {
      throw new Error(
        'The format of the Registry Location is incorrect.\nPlease use the format "registry.example.com" and try again.',
      );
    }
    if (!username) throw new Error('Username should not be empty.');
    if (!password) throw new Error('Password should not be empty.');

    const { authUrl, scheme } = await this.getAuthInfo(serverUrl, insecure);
    const response = await this.request(authUrl, { headers: basicLogin(username, password), insecure });
    const body = String(await readAnswer(response));
    requireSuccess(response, 'Wrong Username or Password.');
    if (scheme !== 'basic' && !body.includes('token')) {
      throw new Error('Unable to validate provided credentials.');
    }
  }

  async getAuthInfo(registry: string, insecure?: boolean): Promise<RegistryAuthInfo> {
    const address = isDockerHub(registry) ? DEFAULT_REGISTRY_API_HOST : registry;
    const probe = `${withScheme(address)}/v2/`;
    const response = await this.request(probe, { insecure }).catch((error: unknown) => {
      throw new Error(`Unable to find auth info for ${probe}. Error: ${error}`, { cause: error });
    });
    await response.body?.cancel();
    if (response.ok) throw new Error('Not a valid registry.');

    const challenge = response.headers.get('www-authenticate') ?? '';
    const [, scheme, realm, service, scope] = CHALLENGE.exec(challenge) ?? [];
    if (!scheme || realm === undefined) {
      throw new Error(`Unable to find auth info for ${probe}. Error: ${response.statusText}`);
    }
    if (scheme.toLowerCase() === 'basic') return { authUrl: probe, scheme: 'basic' };
    const authUrl = new URL(realm);
    if (service) authUrl.searchParams.set('service', service);
    if (scope) authUrl.searchParams.set('scope', scope);
    return { authUrl: authUrl.href, scheme: scheme.toLowerCase() };
  }

  /** A token to read an image, with the user's credentials where there are any. */
  async getToken({ authUrl }: RegistryAuthInfo, { registry, name }: ImageReferenceParts): Promise<string> {
    const login = this.credentials.getAuthconfigForServer(registry);
    // Some registries give an example in place of the repository.
    const url = new URL(authUrl.replace('user%2Fimage', name.replaceAll('/', '%2F')));
    if (!url.href.includes('scope')) url.searchParams.set('scope', `repository:${name}:pull`);
    const response = await this.request(url.href, {
      headers: login && basicLogin(login.username, login.password),
    });
    const body = String(await readAnswer(response));
    requireSuccess(response, 'Required authentication. Not supported.');
    if (!body.includes('token')) throw new Error('Unable to validate registry URL.');
    const { token, access_token } = TokenSchema.parse(JSON.parse(body));
    return token ?? access_token ?? '';
  }

  /** What every operation on an image in its registry starts with. */
  async open(image: string): Promise<ImageAccess> {
    const parts = extractImageDataFromImageName(image);
    const authInfo = await this.getAuthInfo(parts.registry);
    const token = await this.getToken(authInfo, parts);
    if (authInfo.scheme !== 'bearer') throw new Error(`Unsupported auth scheme: ${authInfo.scheme}`);
    return { parts, token, limit: new SizeLimit(LARGEST_ANSWER) };
  }

  /** Asks for something of an image: a manifest, a blob or its tags. */
  fetch({ parts, token }: ImageAccess, path: string, options: RequestOptions = {}): Promise<Response> {
    return this.request(`${parts.registryURL}/${parts.name}/${path}`, {
      ...options,
      headers: { ...options.headers, Authorization: `Bearer ${token}` },
    });
  }

  async request(url: string, { headers, signal, insecure }: RequestOptions = {}): Promise<Response> {
    const options: RequestInit & { dispatcher?: Dispatcher } = {
      headers,
      signal: signal ?? AbortSignal.timeout(ANSWER_TIME_LIMIT),
      // Other requests go as the process's own fetch function sends them.
      ...(insecure && { dispatcher: await this.#createUnverifiedTransport(url) }),
    };
    try {
      return await fetch(url, options);
    } catch (error: unknown) {
      // The error itself only says that the request has failed.
      throw causeOf(error);
    }
  }

  async #createUnverifiedTransport(url: string): Promise<Dispatcher> {
    const { Agent, ProxyAgent } = await import('undici');
    const unverified = { rejectUnauthorized: false };
    const uri = proxyUrlFor(this.proxy, url.startsWith('https:'), new URL(url));
    return uri ? new ProxyAgent({ uri, requestTls: unverified }) : new Agent({ connect: unverified });
  }
}

export async function readAnswer({ body }: Response, limit = new SizeLimit(LARGEST_ANSWER)): Promise<Buffer> {
  return body ? buffer(limit.apply(body)) : Buffer.alloc(0);
}

/** Fails with the answer's status, or with the text for when the registry doesn't let this user in. */
export function requireSuccess({ ok, status, statusText }: Response, refusal?: string): void {
  if (refusal && (status === 401 || status === 403)) throw new Error(refusal);
  if (!ok) throw new Error(statusText || `The registry answered with status ${status}`);
}

export function withScheme(location: string): string {
  return /^https?:\/\//i.test(location) ? location : `https://${location}`;
}

function basicLogin(username: string, password: string): Record<string, string> {
  return { Authorization: `Basic ${Buffer.from(`${username}:${password}`).toString('base64')}` };
}
