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

/** An image in its registry, with what opens it. */
export interface ImageAccess {
  parts: ImageReferenceParts;
  /** The header for it; nothing where the registry asks for no login, or the user has none. */
  authorization: Record<string, string> | undefined;
  /** The registry's certificate isn't verified. */
  insecure: boolean;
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

const THIS_MACHINE = /^(localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/i;

const TokenSchema = z.object({ token: z.string().optional(), access_token: z.string().optional() });

interface Credentials {
  getAuthconfigForServer(server: string): RegistryAuthConfig | undefined;
  /** Whether the user has accepted the registry though its certificate can't be verified. */
  isInsecure(server: string): boolean;
}

/** Logs in to image registries. */
export class RegistryClient {
  constructor(
    private readonly credentials: Credentials,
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

    const authInfo = await this.getAuthInfo(serverUrl, insecure);
    if (!authInfo) throw new Error('Not a valid registry.');
    const { authUrl, scheme } = authInfo;
    const response = await this.request(authUrl, { headers: basicLogin(username, password), insecure });
    const body = String(await readAnswer(response));
    requireSuccess(response, 'Wrong Username or Password.');
    if (scheme !== 'basic' && !body.includes('token')) {
      throw new Error('Unable to validate provided credentials.');
    }
  }

  /** Answers nothing for a registry that asks for no login. */
  async getAuthInfo(registry: string, insecure?: boolean): Promise<RegistryAuthInfo | undefined> {
    const address = isDockerHub(registry) ? DEFAULT_REGISTRY_API_HOST : registry;
    const probe = `${withScheme(address)}/v2/`;
    const response = await this.request(probe, { insecure }).catch((error: unknown) => {
      throw new Error(`Unable to find auth info for ${probe}. Error: ${error}`, { cause: error });
    });
    await response.body?.cancel();
    if (response.ok) return undefined;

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
  async getToken(
    { authUrl }: RegistryAuthInfo,
    parts: ImageReferenceParts,
    insecure: boolean,
  ): Promise<string> {
    const { name } = parts;
    // Some registries give an example in place of the repository.
    const url = new URL(authUrl.replace('user%2Fimage', name.replaceAll('/', '%2F')));
    if (!url.href.includes('scope')) url.searchParams.set('scope', `repository:${name}:pull`);
    const headers = this.#findLogin(parts, insecure);
    const response = await this.request(url.href, { headers, insecure });
    const body = String(await readAnswer(response));
    requireSuccess(response, 'Required authentication. Not supported.');
    if (!body.includes('token')) throw new Error('Unable to validate registry URL.');
    const { token, access_token } = TokenSchema.parse(JSON.parse(body));
    return token ?? access_token ?? '';
  }

  /**
   * What every operation on an image in its registry starts with.
   * @param likeEngines takes registries that engines take, too: with any certificate where the user has accepted that, and there
   * and on this machine also without HTTPS
   */
  async open(image: string, { likeEngines = false } = {}): Promise<ImageAccess> {
    const parts = extractImageDataFromImageName(image);
    const { registry } = parts;
    const insecure = likeEngines && this.credentials.isInsecure(registry);
    const authInfo = await this.getAuthInfo(registry, insecure).catch(async (error: unknown) => {
      if (!insecure && !(likeEngines && THIS_MACHINE.test(registry))) throw error;
      parts.registryURL = `http://${registry}/v2`;
      return this.getAuthInfo(`http://${registry}`, insecure).catch(() => Promise.reject(error));
    });
    const authorization = authInfo && (await this.#authorize(authInfo, parts, insecure));
    return { parts, authorization, insecure, limit: new SizeLimit(LARGEST_ANSWER) };
  }

  /** Asks for something of an image: a manifest, a blob or its tags. */
  fetch(
    { parts, authorization, insecure }: ImageAccess,
    path: string,
    options: RequestOptions = {},
  ): Promise<Response> {
    return this.request(`${parts.registryURL}/${parts.name}/${path}`, {
      ...options,
      headers: { ...options.headers, ...authorization },
      insecure,
    });
  }

  async #authorize(
    authInfo: RegistryAuthInfo,
    parts: ImageReferenceParts,
    insecure: boolean,
  ): Promise<ImageAccess['authorization']> {
    if (authInfo.scheme === 'basic') return this.#findLogin(parts, insecure);
    return { Authorization: `Bearer ${await this.getToken(authInfo, parts, insecure)}` };
  }

  /** The user's login for a registry, unless it may be somebody else who asks for it. */
  #findLogin(
    { registry, registryURL }: ImageReferenceParts,
    insecure: boolean,
  ): ImageAccess['authorization'] {
    if (!insecure && !registryURL.startsWith('https:')) return undefined;
    const login = this.credentials.getAuthconfigForServer(registry);
    return login && basicLogin(login.username, login.password);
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
