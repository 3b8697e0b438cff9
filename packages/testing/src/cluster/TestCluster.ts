/*
 * Runs an HTTPS server on localhost that answers like a Kubernetes API server. A request is read,
 * noted, passed to a hook that a test can set, and authenticated; one about objects is then
 * resolved from its path to a target and authorized. From there it goes to the logs, to the
 * requests for objects or, as an upgrade, to a WebSocket for a program or a port. What is thrown
 * on the way becomes the status that the client gets. Changes of objects act on the rest: they
 * bring new kinds, end logs and stop what still goes on for a deleted pod.
 */
import { randomBytes } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import http, { type IncomingMessage, type ServerResponse } from 'node:http';
import https from 'node:https';
import type { AddressInfo, Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import { text } from 'node:stream/consumers';
import type { V1CustomResourceDefinitionSpec, V1ResourceAttributes } from '@kubernetes/client-node';
import { type WebSocket, WebSocketServer } from 'ws';
import { createCertificate } from '../createCertificate.ts';
import { takePort } from '../takePort.ts';
import { ClusterFailure } from './ClusterFailure.ts';
import { type ClusterObject, ClusterObjects, type WrittenObject } from './ClusterObjects.ts';
import type { ClusterRequest } from './ClusterRequest.ts';
import { describeCluster } from './describeCluster.ts';
import { choosePodContainer } from './PodContainer.ts';
import { PodLogs } from './PodLogs.ts';
import { apiVersionOf, DEFINITIONS, RESOURCE_KINDS, type ResourceKind } from './ResourceKind.ts';
import { isWatch, ResourceRequests, type Target } from './ResourceRequests.ts';
import { runInContainer } from './runInContainer.ts';
import { serveExec } from './serveExec.ts';
import { servePort } from './servePort.ts';

/** How long it takes until a kind that was defined is there, in milliseconds. */
const DEFINITION_TIME = 300;

interface PodPlace {
  namespace: string;
  container: string;
}

export interface ClusterOptions {
  /** Those that it knows beside the usual ones. */
  kinds?: readonly ResourceKind[];
  /** One of its own unless it is named. */
  port?: number;
}

/**
 * A Kubernetes API server that behaves on the wire as a real one does, but has neither machines nor controllers: what a test
 * puts there stays as it is. Whoever starts it disposes it.
 */
export class TestCluster {
  readonly url: string;
  /** What was asked, the oldest first. */
  readonly requests: ClusterRequest[] = [];
  readonly objects = new ClusterObjects();
  readonly logs = new PodLogs();
  readonly certificate: string;
  /** Awaited before each answer: it can delay or watch the request, or throw a `ClusterFailure` to answer it with that. */
  beforeAnswer: (request: ClusterRequest) => unknown = () => undefined;
  /** Why the user may not do something; undefined for what is allowed. */
  refuse: (attributes: V1ResourceAttributes) => string | undefined = () => undefined;
  readonly #folder: string;
  readonly #server: https.Server;
  readonly #sockets = new Set<Socket>();
  /**
   * The encrypted side of the same connections. The HTTP server writes to these, so muting has to
   * happen here, while cutting destroys the raw ones.
   */
  readonly #encryptedSockets = new Set<Socket>();
  #kinds: readonly ResourceKind[];
  /**
   * Fields are initialized in the order they are written, so `objects` has to stand above this
   * one.
   */
  readonly #resources = new ResourceRequests(this.objects);
  /**
   * It has no server of its own: `#openStream` hands a connection over after its checks have
   * passed.
   */
  readonly #webSockets = new WebSocketServer({ noServer: true, handleProtocols: chooseProtocol });
  /** What listens on the ports of pods. */
  readonly #pages = http.createServer((request, response) => {
    response.end(`You have reached ${request.url} in the cluster.\n`);
  });
  /** By the uid of the pod. */
  readonly #ends = new Map<string, AbortController>();
  readonly #companions: (() => void)[] = [];
  #token = createToken();

  private constructor(
    folder: string,
    server: https.Server,
    certificate: string,
    kinds: readonly ResourceKind[],
  ) {
    this.#folder = folder;
    this.#server = server;
    this.certificate = certificate;
    this.#kinds = kinds;
    // The server has to be listening before the constructor runs, as it has no address until then.
    this.url = `https://localhost:${(server.address() as AddressInfo).port}`;
    server.on('connection', (socket: Socket) => {
      this.#sockets.add(socket);
      socket.on('close', () => this.#sockets.delete(socket));
    });
    server.on('secureConnection', (socket: Socket) => {
      this.#encryptedSockets.add(socket);
      socket.on('close', () => this.#encryptedSockets.delete(socket));
    });
    server.on('request', (request, response) => void this.#answer(request, response));
    server.on('upgrade', (request, socket, head) => void this.#openStream(request, socket, head));
    this.objects.onChange(({ type, kind, object }) => {
      // Until the time is over, requests for the new kind get a 404, so a client has to wait for
      // it.
      if (type === 'ADDED' && kind === DEFINITIONS) {
        setTimeout(() => {
          this.#kinds = [...this.#kinds, ...readDefinition(object)];
        }, DEFINITION_TIME);
      }
      // The signal reaches followed logs and the programs that were started in the pod. Objects
      // for which nothing was opened have no entry.
      if (type === 'DELETED') this.#ends.get(object.metadata.uid)?.abort();
      else if (object.kind === 'Pod') this.logs.update(object);
    });
  }

  /** It has the namespace `default`. */
  static async start({ kinds = [], port }: ClusterOptions = {}): Promise<TestCluster> {
    const folder = await mkdtemp(join(tmpdir(), 'velkor-cluster-'));
    const { key, cert } = await createCertificate(folder);
    const server = https.createServer({ key, cert });
    const ownPort = port ?? (await takePort());
    await new Promise<void>(resolve => server.listen(ownPort, 'localhost', resolve));
    const cluster = new TestCluster(folder, server, cert, [...RESOURCE_KINDS, ...kinds]);
    // Requests that create something in a namespace are refused unless the namespace exists.
    cluster.put({
      apiVersion: 'v1',
      kind: 'Namespace',
      metadata: { name: 'default' },
      status: { phase: 'Active' },
    });
    return cluster;
  }

  /** Ends with the cluster what belongs to it. */
  onDispose(end: () => void): void {
    this.#companions.push(end);
  }

  async dispose(): Promise<void> {
    // What depends on the cluster ends first, then what runs in pods, and the folder goes only
    // when no connection is left.
    for (const end of this.#companions) end();
    for (const end of this.#ends.values()) end.abort();
    this.objects.dispose();
    await this.disconnect();
    await rm(this.#folder, { recursive: true, force: true });
  }

  /** How many connections into pods are open. */
  get streamCount(): number {
    return this.#webSockets.clients.size;
  }

  /** What its user has to send. */
  get token(): string {
    return this.#token;
  }

  /** From now on only a new token opens the cluster. */
  expireToken(next = createToken()): void {
    this.#token = next;
  }

  /** Ends every connection, as a short failure of the network does. */
  cutConnections(): void {
    // The server goes on listening, so clients can connect again at once.
    for (const socket of this.#sockets) socket.destroy();
  }

  /** Lets every connection die without a word: nothing more comes over it, and nobody is told. */
  muteConnections(): void {
    // True tells the server that the content was taken, so it goes on as if all were well.
    // Connections that are opened later are not affected.
    for (const socket of this.#encryptedSockets) socket.write = () => true;
  }

  /** Ends those connections over which nothing is asked at the moment. */
  closeIdleConnections(): void {
    this.#server.closeIdleConnections();
  }

  /** Can't be reached until it is connected again. */
  async disconnect(): Promise<void> {
    // `close` refuses new connections at once but calls back only when the open ones have ended,
    // so they are cut before it is awaited; an open watch would hold it up. If the server is
    // stopped already, `resolve` just takes the error, and a disconnected cluster can still be
    // disposed.
    const closed = new Promise(resolve => this.#server.close(resolve));
    this.cutConnections();
    await closed;
  }

  async connect(): Promise<void> {
    // Listens on the port it had before, so `url` and the kubeconfigs written from it stay valid.
    const { port } = new URL(this.url);
    await new Promise<void>(resolve => this.#server.listen(Number(port), 'localhost', resolve));
  }

  /** Creates or changes an object, its status included, as the cluster's own parts do. */
  put<Written extends WrittenObject>(object: Written): ClusterObject {
    const kind = this.#kinds.find(
      candidate => candidate.kind === object.kind && apiVersionOf(candidate) === object.apiVersion,
    );
    const name = object.metadata?.name;
    if (!kind) throw new Error(`${object.apiVersion} ${object.kind} is unknown to the cluster`);
    const namespace = kind.isClusterWide ? undefined : (object.metadata?.namespace ?? 'default');
    // Without a name there is nothing to look up, and a new object is created. The checks that a
    // request's body goes through in `ResourceRequests` aren't run here.
    const previous = name === undefined ? undefined : this.objects.find(kind, name, namespace);
    if (previous) return this.objects.replace(kind, previous, object);
    return this.objects.create(kind, object, namespace);
  }

  /** All objects of a resource, such as `pods`. */
  list(plural: string, namespace?: string): ClusterObject[] {
    return this.objects.list(this.#kindOf(plural), namespace);
  }

  get(plural: string, name: string, namespace = 'default'): ClusterObject {
    const kind = this.#kindOf(plural);
    return this.objects.get(kind, name, kind.isClusterWide ? undefined : namespace);
  }

  /** Takes an object away; at once unless its pods get time to end. */
  remove(plural: string, name: string, namespace?: string, gracePeriodSeconds = 0): void {
    this.objects.delete(this.#kindOf(plural), this.get(plural, name, namespace), { gracePeriodSeconds });
  }

  /** Prints a line in a container of a pod; in the first one unless told otherwise. */
  log(podName: string, text: string, { namespace = 'default', container }: Partial<PodPlace> = {}): void {
    const pod = this.get('pods', podName, namespace);
    const containers = pod.spec?.containers as { name: string }[];
    // The pod is passed as it is now, with its restart count, so the line goes to the log of the
    // present run.
    this.logs.add({ pod, container: container ?? containers[0]?.name ?? '' }, text);
  }

  #kindOf(plural: string, group?: string): ResourceKind {
    // Without a group the first match counts, and the usual kinds stand before those that were
    // added.
    const kind = this.#kinds.find(
      candidate => candidate.plural === plural && (group === undefined || candidate.group === group),
    );
    if (kind) return kind;
    throw new ClusterFailure(404, 'NotFound', 'the server could not find the requested resource');
  }

  async #answer(message: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      const request = await readRequest(message);
      // Noted ahead of the hook and the checks, so a test also sees requests that are refused or
      // still held up.
      this.requests.push(request);
      await this.beforeAnswer(request);
      const { path } = request;
      this.#authenticate(message, path);
      if (['/readyz', '/livez', '/healthz'].includes(path)) return void response.end('ok');
      const description = describeCluster(path, this.#kinds);
      const [code, answer] = description ? [200, description] : this.#respond(request, response);
      // Undefined means that a watch or a log writes the response itself; sending something here
      // would fail on headers that are already out.
      if (answer !== undefined) send(response, code, answer);
    } catch (error: unknown) {
      const failure = toFailure(error);
      // After the headers no other status can be sent, so breaking off is the only sign of failure
      // that is left.
      if (!response.headersSent) send(response, failure.code, failure.status);
      else response.destroy();
    }
  }

  async #openStream(message: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    // Without a listener an `error` event would be thrown and could end the whole process, for
    // instance when the client leaves during the handshake.
    socket.on('error', () => undefined);
    try {
      const request = await readRequest(message);
      this.requests.push(request);
      await this.beforeAnswer(request);
      this.#authenticate(message, request.path);
      const target = this.#findTarget(request.path);
      // A WebSocket begins with a GET, so opening a program or a port is authorized as `get` on
      // its subresource.
      this.#authorize('get', target);
      const { query } = request;
      const pod = this.objects.get(target.kind, target.name ?? '', target.namespace);
      // The handshake is put off until the pod, the container and the program are there. Up to
      // then a refusal can still be sent as an ordinary HTTP answer.
      const open = (serve: (webSocket: WebSocket) => void): void =>
        this.#webSockets.handleUpgrade(message, socket, head, serve);
      if (target.subresource === 'portforward') {
        return open(webSocket => servePort(webSocket, pod, Number(query.get('ports')), this.#pages));
      }
      const container = choosePodContainer(pod, query.get('container'));
      const folder = join(this.#folder, 'containers');
      const process = await runInContainer(
        folder,
        container,
        query.getAll('command'),
        query.get('tty') === 'true',
      );
      open(webSocket => serveExec(webSocket, process, this.#endOf(pod)));
    } catch (error: unknown) {
      const { status } = toFailure(error);
      // An upgrade comes without a response object, so the answer is written by hand. It gives no
      // length: the end of the connection marks the end of the body.
      socket.end(
        `HTTP/1.1 ${status.code} ${status.reason}\r\ncontent-type: application/json\r\nconnection: close\r\n\r\n${JSON.stringify(status)}`,
      );
    }
  }

  /** When the pod is gone. */
  #endOf({ metadata: { uid } }: ClusterObject): AbortSignal {
    // All logs and programs of a pod share one controller. It is kept by uid, so a pod that is
    // made again under the same name isn't ended with the old one.
    const end = this.#ends.get(uid) ?? new AbortController();
    this.#ends.set(uid, end);
    return end.signal;
  }

  #authenticate({ headers: { authorization } }: IncomingMessage, path: string): void {
    if (authorization === `Bearer ${this.#token}`) return;
    // These paths are open only when no token is sent at all; a wrong or expired one is refused
    // here too.
    if (!authorization && ['/readyz', '/livez', '/healthz', '/version'].includes(path)) return;
    throw new ClusterFailure(401, 'Unauthorized', 'Unauthorized');
  }

  #respond(request: ClusterRequest, response: ServerResponse): [number, unknown] {
    // Stands before the path is resolved, as the usual kinds have no such resource and it would
    // end in a 404.
    if (request.path === '/apis/authorization.k8s.io/v1/selfsubjectaccessreviews') {
      return [201, this.#review(request.body)];
    }
    const target = this.#findTarget(request.path);
    this.#authorize(verbOf(request, target), target);
    if (target.subresource !== 'log') return this.#resources.answer(request, target, response);
    const pod = this.objects.get(target.kind, target.name ?? '', target.namespace);
    const container = choosePodContainer(pod, request.query.get('container'));
    this.logs.answer(container, request.query, response, this.#endOf(pod));
    return [200, undefined];
  }

  #findTarget(path: string): Target {
    // Splits before it decodes, so that an encoded slash stays inside its segment.
    const segments = path.split('/').slice(1).map(decodeURIComponent);
    // `/api/v1/pods` has no group in its path, so two segments are dropped and the group is ''.
    // `/apis/apps/v1/deployments` loses three and gives `apps`.
    const [group, parts] = segments[0] === 'api' ? ['', segments.slice(2)] : [segments[1], segments.slice(3)];
    // `namespaces/x` and `namespaces/x/status` are about the namespace itself, `namespaces/x/pods`
    // about what is in it. Only in the last case is x taken as the namespace of the target.
    const isInNamespace =
      parts[0] === 'namespaces' && parts.length > 2 && !['status', 'finalize'].includes(parts[2] ?? '');
    const namespace = isInNamespace ? parts[1] : undefined;
    // `namespaces/x/pods/web/log` gives pods, web and log; `namespaces/x/status` stays whole and
    // gives namespaces, x and status.
    const [plural = '', name, subresource] = isInNamespace ? parts.slice(2) : parts;
    const kind = this.#kindOf(plural, group);
    if (subresource && !kind.subresources?.includes(subresource)) {
      throw new ClusterFailure(404, 'NotFound', 'the server could not find the requested resource');
    }
    return { kind, namespace, name, subresource };
  }

  #review(body: unknown): unknown {
    const review = body as { spec?: { resourceAttributes?: V1ResourceAttributes } };
    const reason = this.refuse(review.spec?.resourceAttributes ?? {});
    return { ...review, status: { allowed: reason === undefined, reason } };
  }

  #authorize(verb: string, { kind: { group, plural }, namespace, name, subresource }: Target): void {
    const resource = subresource ? `${plural}/${subresource}` : plural;
    // Gets the plural and the subresource apart, as an access review names them; only the message
    // joins them to `pods/log`.
    const reason = this.refuse({ verb, group, resource: plural, subresource, namespace, name });
    if (reason === undefined) return;
    const place = namespace ? `in the namespace "${namespace}"` : 'at the cluster scope';
    const message = `${resource}${name ? ` "${name}"` : ''} is forbidden: User "tester" cannot ${verb} resource "${resource}" in API group "${group}" ${place}: ${reason}`;
    throw new ClusterFailure(403, 'Forbidden', message, { name, kind: plural });
  }
}

function readDefinition({ spec }: ClusterObject): ResourceKind[] {
  const { group, names, scope, versions } = spec as V1CustomResourceDefinitionSpec & ClusterObject['spec'];
  const { kind, plural, shortNames } = names;
  const isClusterWide = scope === 'Cluster';
  const described = { group, kind, plural, shortNames, isClusterWide, isCustom: true };
  // A definition with two versions gives two kinds that differ in nothing but the version.
  return versions.map(({ name: version }) => ({ ...described, version }));
}

const createToken = (): string => randomBytes(16).toString('hex');

/**
 * Whatever else is thrown, such as the error for a body that isn't JSON, becomes a 500 with its
 * text as the message.
 */
const toFailure = (error: unknown): ClusterFailure =>
  error instanceof ClusterFailure ? error : new ClusterFailure(500, 'InternalError', String(error));

/** The newest that both know, with the channels as bytes. */
const chooseProtocol = (protocols: Set<string>, { url = '' }: IncomingMessage): string | false => {
  // Port forwarding skips the first entry and so is offered v4 at most, while a program gets v5 if
  // the client knows it.
  const known = ['v5.channel.k8s.io', 'v4.channel.k8s.io'].slice(url.includes('/portforward') ? 1 : 0);
  return known.find(protocol => protocols.has(protocol)) ?? false;
};

function verbOf(request: ClusterRequest, target: Target): string {
  const { method } = request;
  // A watch is a GET without a name and would pass as `list` if it weren't asked about first.
  if (isWatch(request, target)) return 'watch';
  if (method === 'GET') return target.name ? 'get' : 'list';
  if (method === 'DELETE') return target.name ? 'delete' : 'deletecollection';
  return { POST: 'create', PUT: 'update' }[method] ?? 'patch';
}

async function readRequest(message: IncomingMessage): Promise<ClusterRequest> {
  // `URL` needs an absolute address, so a host is given; only the path and the query are used.
  const { pathname: path, searchParams: query } = new URL(message.url ?? '', 'https://localhost');
  // Cuts parameters off: `application/json; charset=utf-8` becomes `application/json`.
  const [contentType = ''] = (message.headers['content-type'] ?? '').split(';');
  const content = await text(message);
  // Empty text isn't valid JSON and would throw, so a request without a body gets undefined.
  const body = content ? JSON.parse(content) : undefined;
  return { method: message.method ?? '', path, query, contentType, body };
}

function send(response: ServerResponse, code: number, answer: unknown): void {
  // A list arrives as finished JSON text; serializing it again would send one long quoted string.
  const content = typeof answer === 'string' ? answer : JSON.stringify(answer);
  response.writeHead(code, { 'content-type': 'application/json' }).end(content);
}
