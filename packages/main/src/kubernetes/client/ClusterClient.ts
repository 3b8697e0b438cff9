import http, { type IncomingMessage, type RequestOptions } from 'node:http';
import https from 'node:https';
import { text } from 'node:stream/consumers';
import { createGunzip } from 'node:zlib';
import type { Cluster, KubeConfig } from '@kubernetes/client-node';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { raceWithTimeout } from '../../async/raceWithTimeout.ts';
import { errorCode } from '../../errors/errorCode.ts';
import type { KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';
import { ClusterError } from './ClusterError.ts';

/** A cluster that is reached but gives no answer in this time isn't waited for any longer. */
const ANSWER_TIMEOUT = 30_000;
/** So many objects are read at once: more would hold up everything else while they are parsed. */
const PAGE_SIZE = 500;
/** Connections that nobody uses are given up before the cluster or something on the way does it. */
const IDLE_TIMEOUT = 30_000;
/** Something on the way may forget a silent connection after a minute. */
const KEEP_ALIVE = { keepAlive: true, keepAliveInitialDelay: 30_000 };

type Query = Readonly<Record<string, string | number | boolean | readonly string[] | undefined>>;

interface StreamOptions {
  query?: Query;
  signal?: AbortSignal;
  /** How long the first byte of the answer may take, in milliseconds. */
  timeout?: number;
}

interface ClusterRequest extends StreamOptions {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Sent as JSON. */
  body?: unknown;
  /** What kind of JSON it is: patches come in several. */
  contentType?: string;
}

/** A part of a list, as plain JSON. */
export interface ListPage<Item> {
  metadata: { resourceVersion?: string; continue?: string; remainingItemCount?: number };
  items: Item[];
}

/**
 * The API of one cluster, with the rights of one user. It loads the client library, which knows all ways to log in, with its
 * first request. Every failure is a `ClusterError`, or the reason with which the signal was aborted.
 */
export class ClusterClient {
  readonly #cluster: Cluster;
  readonly #user: KubeconfigUser;
  #credentials: Promise<KubeConfig> | undefined;
  /** Several requests at the same time log in once. */
  #loggingIn: Promise<RequestOptions> | undefined;
  readonly #keptConnections: http.Agent;

  constructor(cluster: Cluster, user: KubeconfigUser) {
    // The library refuses plain HTTP unless it is told that certificates don't matter.
    this.#cluster = isSecure(cluster) ? cluster : { ...cluster, skipTLSVerify: true };
    this.#user = user;
    this.#keptConnections = new (isSecure(cluster) ? https : http).Agent({
      keepAlive: true,
      timeout: IDLE_TIMEOUT,
    });
  }

  /** Reads or changes something, and answers with the cluster's JSON. */
  async request<Result>(path: string, options: ClusterRequest = {}): Promise<Result> {
    const { timeout = ANSWER_TIMEOUT, signal } = options;
    const limit = new AbortController();
    const all = signal ? AbortSignal.any([signal, limit.signal]) : limit.signal;
    const headers = { 'Accept-Encoding': 'gzip' };
    const read = async (): Promise<Result> =>
      JSON.parse(await this.#read(await this.#send(path, options, headers, all)));
    try {
      return await raceWithTimeout(read(), timeout, `The request to ${this.#cluster.server}`);
    } catch (error: unknown) {
      limit.abort();
      throw this.#describe(error, signal);
    }
  }

  /** Reads a list part by part. One that changes too fast for that comes whole in the end. */
  async *list<Item>(path: string, options: StreamOptions = {}): AsyncGenerator<ListPage<Item>> {
    let next: string | undefined;
    do {
      const query = { ...options.query, limit: PAGE_SIZE, continue: next };
      const page = await this.request<ListPage<Item>>(path, { ...options, query });
      yield page;
      next = page.metadata.continue;
    } while (next);
  }

  /** Opens an answer that goes on, such as a watch or a followed log. It ends when the signal is aborted. */
  async stream(path: string, options: StreamOptions = {}): Promise<IncomingMessage> {
    const { timeout = ANSWER_TIMEOUT, signal } = options;
    const limit = new AbortController();
    const all = signal ? AbortSignal.any([signal, limit.signal]) : limit.signal;
    try {
      const opening = this.#send(path, options, {}, all);
      return await raceWithTimeout(opening, timeout, `The request to ${this.#cluster.server}`);
    } catch (error: unknown) {
      limit.abort();
      throw this.#describe(error, signal);
    }
  }

  /** Whether the cluster says that it is ready, within the time. Never fails. */
  async isReady(timeout: number, signal?: AbortSignal): Promise<boolean> {
    try {
      const answer = await this.stream('/readyz', { timeout, signal });
      answer.resume();
      return true;
    } catch {
      return false;
    }
  }

  dispose(): void {
    this.#keptConnections.destroy();
  }

  async #read(response: IncomingMessage): Promise<string> {
    if (response.headers['content-encoding'] !== 'gzip') return text(response);
    const unzipped = createGunzip();
    response.on('error', error => unzipped.destroy(error));
    return text(response.pipe(unzipped));
  }

  /** Answers once the cluster has, and fails when it refuses. */
  async #send(
    path: string,
    { method = 'GET', query = {}, body, contentType = 'application/json' }: ClusterRequest,
    headers: Record<string, string>,
    signal: AbortSignal,
  ): Promise<IncomingMessage> {
    const content = body === undefined ? undefined : JSON.stringify(body);
    const address = new URL(this.#cluster.server);
    const target = `${address.pathname.replace(/\/$/, '')}${path}${toQueryString(query)}`;
    const ask = async (): Promise<IncomingMessage> => {
      const credentials = await this.#logIn();
      signal.throwIfAborted();
      const { promise, resolve, reject } = Promise.withResolvers<IncomingMessage>();
      const request = (isSecure(this.#cluster) ? https : http).request(address, {
        ...KEEP_ALIVE,
        ...credentials,
        // What changes something must not go out on a connection that is just being closed: nobody could say if it arrived.
        agent: this.#cluster.proxyUrl ? credentials.agent : method === 'GET' && this.#keptConnections,
        method,
        path: target,
        headers: {
          Accept: 'application/json, */*',
          'User-Agent': 'velkor-desktop',
          ...headers,
          ...credentials.headers,
          ...(content !== undefined && {
            'Content-Type': contentType,
            'Content-Length': Buffer.byteLength(content),
          }),
        },
        signal,
      });
      request.on('response', resolve);
      request.on('error', error => {
        if (request.reusedSocket && method === 'GET' && errorCode(error) === 'ECONNRESET')
          ask().then(resolve, reject);
        else reject(error);
      });
      request.end(content);
      return promise;
    };

    let response = await ask();
    if (response.statusCode === 401 && this.#canLogInAgain) {
      response.resume();
      this.#credentials = undefined;
      response = await ask();
    }
    const { statusCode: status = 0 } = response;
    if (status < 200 || status >= 300) throw toClusterError(status, await this.#read(response));
    return response;
  }

  /** A program or a service gives the credentials, and may give others once these have run out. */
  get #canLogInAgain(): boolean {
    return Boolean(this.#user.exec ?? this.#user.authProvider);
  }

  #logIn(): Promise<RequestOptions> {
    this.#loggingIn ??= this.#applyCredentials().finally(() => {
      this.#loggingIn = undefined;
    });
    return this.#loggingIn;
  }

  async #applyCredentials(): Promise<RequestOptions> {
    this.#credentials ??= createCredentials(this.#cluster, this.#user);
    const options: https.RequestOptions = {};
    await (await this.#credentials).applyToHTTPSOptions(options);
    const { impersonateUid, impersonateGroups } = this.#user;
    return {
      ...options,
      headers: {
        ...options.headers,
        ...(impersonateUid && { 'Impersonate-Uid': impersonateUid }),
        ...(impersonateGroups?.length && { 'Impersonate-Group': [...impersonateGroups] }),
      },
    };
  }

  #describe(error: unknown, signal: AbortSignal | undefined): unknown {
    if (signal?.aborted) return signal.reason;
    if (error instanceof ClusterError) return error;
    const message = `Unable to reach the cluster at ${this.#cluster.server}: ${messageOf(error)}`;
    return new ClusterError(message, { reason: errorCode(error), cause: error });
  }
}

function isSecure({ server }: Cluster): boolean {
  return !server.startsWith('http:');
}

async function createCredentials(cluster: Cluster, user: KubeconfigUser): Promise<KubeConfig> {
  const { KubeConfig: Config } = await import('@kubernetes/client-node');
  const config = new Config();
  config.loadFromClusterAndUser(cluster, user);
  return config;
}

function toQueryString(query: Query): string {
  const parameters = Object.entries(query).flatMap(([name, value]) =>
    [value ?? []].flat().map(each => [name, String(each)]),
  );
  return parameters.length ? `?${new URLSearchParams(parameters)}` : '';
}

/** The API explains refusals in a `Status` object; what stands before it, such as a proxy, does so in its own words. */
function toClusterError(status: number, body: string): ClusterError {
  try {
    const { message, reason } = JSON.parse(body);
    if (typeof message === 'string' && message) return new ClusterError(message, { status, reason });
  } catch {
    // It isn't JSON.
  }
  const isPlain = body.trim() && !body.trimStart().startsWith('<');
  return new ClusterError(isPlain ? body.trim() : `The cluster answered with status ${status}.`, { status });
}
