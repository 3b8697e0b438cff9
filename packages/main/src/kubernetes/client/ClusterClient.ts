import http, { type IncomingMessage } from 'node:http';
import https from 'node:https';
import { PassThrough, pipeline, type Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { TLSSocket } from 'node:tls';
import { createGunzip } from 'node:zlib';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { SizeLimit, TooLargeError } from '@velkor-desktop/system/SizeLimit';
import type { WebSocket } from 'ws';
import { raceWithAbort } from '../../async/raceWithAbort.ts';
import { raceWithTimeout } from '../../async/raceWithTimeout.ts';
import { errorCode } from '../../errors/errorCode.ts';
import type { KubeconfigCluster, KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';
import { ClusterError } from './ClusterError.ts';
import { ClusterLogin, type Credentials, type LoginProgramOptions } from './ClusterLogin.ts';
import type { OidcLogins } from './OidcLogins.ts';

/** So many objects are read at once: more would hold up everything else while they are parsed. */
const PAGE_SIZE = 500;
/** Where those were too large together, a tenth is, and then a tenth of that: Helm releases can have a megabyte each. */
const REDUCTION = 10;
/** Clusters cut an answer off after a minute. One that breaks off sooner has another reason than its size. */
const SHORTEST_CUT_OFF = 30_000;
/** In bytes, unpacked. */
const LARGEST_ANSWER = 256_000_000;
/** All its parts together: 23,000 pods are well possible. */
const LARGEST_LIST = 1_000_000_000;
/** Each part takes a request, however little is in it. */
const PART_SIZE = 100_000;
const PACKED_PIECE = 16_384;
/** Connections that nobody uses are given up before the cluster or something on the way does it. */
const IDLE_TIMEOUT = 30_000;
/**
 * Something on the way may forget a silent connection after a minute. One that has broken is noticed soon after this time, and a
 * cluster that is silent for so long isn't waited for any longer.
 */
const SILENCE = 30_000;
/** What has a say in a change may take 30 seconds each, and the cluster itself gives up after a minute. */
const LONGEST_CHANGE = 70_000;
/** Who comes back when he was told to is refused so often at most. */
const MOST_REFUSALS = 10;
const NOT_FOUND = 404;
const TOO_MANY_REQUESTS = 429;
/** Who was refused waits until the cluster has said whether it still takes the login. */
const LONGEST_QUESTION = 5000;
const KEEP_ALIVE = { keepAlive: true, keepAliveInitialDelay: SILENCE };

type Query = Readonly<Record<string, string | number | boolean | readonly string[] | undefined>>;

interface StreamOptions {
  query?: Query;
  signal?: AbortSignal;
  /** How long the cluster may be silent, in milliseconds; where the answer goes on, until that begins. */
  timeout?: number;
  /** Whether it asks for the cluster itself, so that only the login can be to blame when that is refused. */
  isProbe?: boolean;
}

/** What is done over a connection ends with the signal, and says when something has come. */
interface Exchange {
  credentials: Credentials;
  signal: AbortSignal;
  hear: () => void;
}

interface ClusterRequest extends StreamOptions {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Sent as JSON. */
  body?: unknown;
  /** What kind of JSON it is: patches come in several. */
  contentType?: string;
  /** For several answers together. */
  limit?: SizeLimit;
  /** Called when the user is logged in, and the cluster is asked. */
  onBegin?: () => void;
}

/** A part of a list, as plain JSON. */
export interface ListPage<Item> {
  metadata: { resourceVersion?: string; continue?: string; remainingItemCount?: number };
  items: Item[];
}

/**
 * The API of one cluster, with the rights of one user. Every failure is a `ClusterError`, a `TooLargeError`, or the reason with
 * which the caller's signal was aborted.
 */
export class ClusterClient {
  readonly address: string;
  readonly proxyUrl: string | undefined;
  /** What the program that logs the user in says while it waits for something. */
  readonly onDidChangeLoginPrompt: Event<void>;
  /** A program has logged the user in, or has failed. It doesn't try again then until that is allowed. */
  readonly onDidTryLogin: Event<ClusterError | undefined>;
  readonly #server: URL;
  readonly #transport: typeof http | typeof https;
  readonly #login: ClusterLogin;
  #connections: http.Agent;
  /** By their fingerprints. */
  readonly #certificates = new Set<string>();
  /** How many objects are read at once of lists that were too large, by their paths. */
  readonly #pageSizes = new Map<string, number>();
  #lastHeard = 0;

  constructor(
    cluster: KubeconfigCluster,
    user: KubeconfigUser,
    loginPrograms: LoginProgramOptions,
    oidcLogins: OidcLogins,
  ) {
    this.address = cluster.server;
    this.#server = new URL(cluster.server);
    this.proxyUrl = cluster.proxyUrl;
    this.#transport = this.#server.protocol === 'http:' ? http : https;
    this.#login = new ClusterLogin(cluster, user, loginPrograms, oidcLogins, credentials =>
      this.#attempt({ timeout: LONGEST_QUESTION }, credentials, async exchange =>
        (await this.#send('/api', {}, exchange)).destroy(),
      ),
    );
    this.onDidChangeLoginPrompt = this.#login.onDidChangePrompt;
    this.onDidTryLogin = this.#login.onDidTry;
    this.#connections = new this.#transport.Agent({
      keepAlive: true,
      keepAliveMsecs: SILENCE,
      timeout: IDLE_TIMEOUT,
      // Certificates come only with new sessions.
      maxCachedSessions: 0,
    });
  }

  /** How many servers have answered. With a new one, there can be another cluster at the same address. */
  get knownServers(): number {
    return this.#certificates.size;
  }

  get loginPrompt(): string | undefined {
    return this.#login.prompt;
  }

  /**
   * A login program that has failed may ask the user once more.
   * @param isWanted whether he wants that himself, also where the cluster has refused him again and again
   */
  allowLogin({ isWanted = false } = {}): void {
    this.#login.tryAgain({ isWanted });
  }

  /** For how long nothing has come from the cluster, in milliseconds. */
  get silence(): number {
    return performance.now() - this.#lastHeard;
  }

  /** Reads or changes something, and answers with the cluster's JSON. */
  request<Result>(path: string, options: ClusterRequest = {}): Promise<Result> {
    const timeout = options.method ? LONGEST_CHANGE : SILENCE;
    return this.#exchange({ timeout, ...options }, async exchange => {
      options.onBegin?.();
      const response = await this.#send(path, options, exchange, { 'Accept-Encoding': 'gzip' });
      return JSON.parse(await read(response, options.limit));
    });
  }

  /** Reads what may not be there. */
  async find<Result>(path: string): Promise<Result | undefined> {
    try {
      return await this.request<Result>(path);
    } catch (error: unknown) {
      if (error instanceof ClusterError && error.status === NOT_FOUND) return undefined;
      throw error;
    }
  }

  /** Reads a list part by part. */
  async *list<Item>(path: string, options: StreamOptions = {}): AsyncGenerator<ListPage<Item>> {
    let next: string | undefined;
    const limit = new SizeLimit(LARGEST_LIST);
    const read = async (): Promise<ListPage<Item>> => {
      limit.count(PART_SIZE);
      const size = this.#pageSizes.get(path) ?? PAGE_SIZE;
      const query = { ...options.query, limit: size, continue: next };
      let begin = 0;
      const onBegin = (): void => {
        begin = performance.now();
      };
      try {
        return await this.request(path, { ...options, query, limit, onBegin });
      } catch (error: unknown) {
        const isCutOff = error instanceof ClusterError && error.reason === 'ECONNRESET';
        const isTooLarge =
          error instanceof TooLargeError || (isCutOff && performance.now() - begin > SHORTEST_CUT_OFF);
        if (!isTooLarge || size < REDUCTION) throw error;
        // Smaller parts don't help where all of them together are too large.
        limit.count(0);
        this.#pageSizes.set(path, size / REDUCTION);
        return read();
      }
    };
    do {
      const page = await read();
      yield page;
      next = page.metadata.continue;
    } while (next);
  }

  /** Opens a long answer. One that goes on, as a watch or a followed log, does so until the signal is aborted. */
  async stream(path: string, options: StreamOptions = {}): Promise<Readable> {
    const response = await this.#exchange(options, exchange => this.#send(path, options, exchange));
    if (options.query?.watch || options.query?.follow) return response;
    const limit = new SizeLimit(LARGEST_ANSWER);
    return pipeline(response, chunks => limit.apply(chunks), new PassThrough(), ignoreEnd);
  }

  /** Opens a connection that carries several streams both ways, as programs and ports in pods need it. */
  connect(path: string, protocols: string[], options: StreamOptions = {}): Promise<WebSocket> {
    return this.#exchange(options, async ({ credentials, signal }) => {
      const { WebSocket: Socket } = await import('ws');
      signal.throwIfAborted();
      const url = new URL(this.#server);
      url.protocol = url.protocol.replace('http', 'ws');
      url.pathname = '';
      const socket = new Socket(url.origin + this.#locate(path, options.query), protocols, {
        ...KEEP_ALIVE,
        ...credentials,
        perMessageDeflate: false,
      });
      const { promise, resolve, reject } = Promise.withResolvers<WebSocket>();
      const stop = (): void => socket.terminate();
      signal.addEventListener('abort', stop, { once: true });
      // Also after the start: an error that nobody hears would end the application. The end is told in any case.
      socket.on('error', reject);
      socket.on('open', () => {
        // What has come with the answer waits until the caller listens.
        socket.pause();
        setImmediate(() => socket.resume());
        resolve(socket);
      });
      socket.on('unexpected-response', (request, response) => {
        toClusterError(response).then(error => reject(nameMissingVerb(error, path)), reject);
        response.on('close', () => request.destroy());
      });
      return promise.finally(() => signal.removeEventListener('abort', stop));
    });
  }

  /** Ends what is being read. The next request connects anew. */
  disconnect(): void {
    this.#connections.destroy();
  }

  /** Does something as the user, and puts every failure into words. His login takes its own time. */
  async #exchange<Result>(
    options: StreamOptions,
    act: (exchange: Exchange) => Promise<Result>,
  ): Promise<Result> {
    const { signal: callers } = options;
    try {
      callers?.throwIfAborted();
      const use = this.#login.use(credentials => this.#attempt(options, credentials, act), options);
      return await raceWithAbort(use, callers);
    } catch (error: unknown) {
      if (callers?.aborted) throw callers.reason;
      if (error instanceof ClusterError || error instanceof TooLargeError) throw error;
      const message = `Unable to reach the cluster at ${this.address}: ${messageOf(error)}`;
      throw new ClusterError(message, { reason: errorCode(error), cause: error });
    }
  }

  /** Gives up when the cluster is silent or the caller wants it. */
  async #attempt<Result>(
    { timeout = SILENCE, signal: callers }: StreamOptions,
    credentials: Credentials,
    act: (exchange: Exchange) => Promise<Result>,
  ): Promise<Result> {
    const end = new AbortController();
    const signal = callers ? AbortSignal.any([callers, end.signal]) : end.signal;
    try {
      signal.throwIfAborted();
      return await raceWithTimeout(hear => act({ credentials, signal, hear }), timeout, 'The request');
    } catch (error: unknown) {
      end.abort();
      throw error;
    }
  }

  /** Answers once the cluster has, and fails when it refuses. */
  async #send(
    path: string,
    { method = 'GET', query, body, contentType = 'application/json' }: ClusterRequest,
    { credentials, signal, hear }: Exchange,
    headers: http.OutgoingHttpHeaders = {},
  ): Promise<IncomingMessage> {
    // The login knows the way through the proxy.
    if (this.proxyUrl && credentials.agent instanceof http.Agent) this.#connections = credentials.agent;
    const content = body === undefined ? undefined : JSON.stringify(body);
    const ask = (): Promise<IncomingMessage> => {
      signal.throwIfAborted();
      const { promise, resolve, reject } = Promise.withResolvers<IncomingMessage>();
      const request = this.#transport.request(this.#server, {
        ...KEEP_ALIVE,
        ...credentials,
        // What changes something must not go out on a connection that is just being closed: nobody could say if it arrived.
        agent: (method === 'GET' || this.proxyUrl !== undefined) && this.#connections,
        method,
        path: this.#locate(path, query),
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
      request.on('socket', socket => {
        const listen = (): void => {
          this.#lastHeard = performance.now();
          hear();
        };
        socket.on('data', listen);
        request.on('close', () => socket.off('data', listen));
      });
      request.on('response', resolve);
      request.on('error', error => {
        const wasClosed = request.reusedSocket && method === 'GET' && errorCode(error) === 'ECONNRESET';
        if (wasClosed && !signal.aborted) ask().then(resolve, reject);
        else reject(error);
      });
      request.end(content);
      return promise;
    };
    let response = await ask();
    for (let refusals = 1; refusals < MOST_REFUSALS; refusals++) {
      const pause = Number(response.headers['retry-after']);
      if (response.statusCode !== TOO_MANY_REQUESTS || !(pause >= 0)) break;
      await read(response);
      await sleep(pause * 1000, undefined, { signal });
      response = await ask();
    }
    const { statusCode = 0, socket } = response;
    const certificate = socket instanceof TLSSocket ? socket.getPeerX509Certificate() : undefined;
    if (certificate) this.#certificates.add(certificate.fingerprint256);
    if (statusCode < 200 || statusCode >= 300) throw await toClusterError(response);
    return response;
  }

  /** The cluster may lie below a path of its server. */
  #locate(path: string, query: Query = {}): string {
    const parameters = Object.entries(query).flatMap(([name, value]) =>
      [value ?? []].flat().map(each => [name, String(each)]),
    );
    const start = this.#server.pathname.replace(/\/$/, '');
    return `${start}${path}${parameters.length ? `?${new URLSearchParams(parameters)}` : ''}`;
  }
}

/** Who reads a stream hears of its failure, too. */
const ignoreEnd = (): void => {};

async function read(response: IncomingMessage, limit?: SizeLimit): Promise<string> {
  const isPacked = response.headers['content-encoding'] === 'gzip';
  const content = isPacked ? pipeline(response, gather, createGunzip(), ignoreEnd) : response;
  const answer = new SizeLimit(LARGEST_ANSWER).apply(content);
  // Texts that grow fill what the system gives the process for its objects, and several endless ones would end it.
  return String(await buffer(limit ? limit.apply(answer) : answer));
}

/** Clusters send what they pack in tiny pieces. Each would go to another thread and back: for a large list, that took too long. */
async function* gather(pieces: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
  let gathered = Buffer.alloc(0);
  for await (const piece of pieces) {
    gathered = Buffer.concat([gathered, piece]);
    if (gathered.length < PACKED_PIECE) continue;
    yield gathered;
    gathered = Buffer.alloc(0);
  }
  yield gathered;
}

/** The API explains refusals in a `Status` object; what stands before it, such as a proxy, does so in its own words. */
async function toClusterError(response: IncomingMessage): Promise<ClusterError> {
  const { statusCode: status = 0 } = response;
  const body = (await read(response)).trim();
  try {
    const { message, reason } = JSON.parse(body);
    if (typeof message === 'string' && message) return new ClusterError(message, { status, reason });
  } catch {
    // It isn't JSON.
  }
  const failing = Array.from(body.matchAll(/^\[-\](\S+)/gm), ([, check]) => check);
  if (failing.length > 0) {
    return new ClusterError(`The cluster is not ready yet. It waits for: ${failing.join(', ')}`, { status });
  }
  const isPlain = body && !body.startsWith('<');
  return new ClusterError(isPlain ? body : `The cluster answered with status ${status}.`, { status });
}

/** Older clusters want "get" from who connects in this way, newer ones "create", too, and don't name that. */
function nameMissingVerb(refusal: ClusterError, path: string): ClusterError {
  const { message, status, reason } = refusal;
  const resource = `"pods/${path.split('/').at(-1)}"`;
  if (/ is forbidden:\s*$/.test(message)) {
    const advice = `The role needs the verb "create" on ${resource}, too.`;
    return new ClusterError(`${message.trimEnd()} ${advice}`, { status, reason });
  }
  if (!message.includes(' cannot get ')) return refusal;
  const advice = `The role needs the verb "get" on ${resource}; "create" alone is enough only for kubectl.`;
  return new ClusterError(`${message}. ${advice}`, { status, reason });
}
