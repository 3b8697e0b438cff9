/*
 * Serves Kubernetes objects over HTTPS on a free local port. A request is read and recorded,
 * `beforeAnswer` may hold it up, and the token is checked; then the path is turned into a target,
 * `refuse` decides whether the user may do it, and the method chooses what happens to the shared
 * `ClusterObjects`. Failures thrown on this way are answered in one place, while a watch keeps its
 * response open and follows the changes of the objects. Methods such as `put` and `remove` reach
 * the same objects without token or permission, so watching clients see what a test does.
 */
import { randomBytes } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import https from 'node:https';
import type { AddressInfo, Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import type { V1DeleteOptions, V1ResourceAttributes } from '@kubernetes/client-node';
import { createCertificate } from '../createCertificate.ts';
import { ClusterFailure } from './ClusterFailure.ts';
import { type ClusterObject, ClusterObjects, type WrittenObject } from './ClusterObjects.ts';
import { checkObject } from './checkObject.ts';
import { describeCluster } from './describeCluster.ts';
import { patchObject } from './patchObject.ts';
import { apiVersionOf, RESOURCE_KINDS, type ResourceKind } from './ResourceKind.ts';
import { selectObjects } from './selectObjects.ts';

/** A request as the cluster got it. */
export interface ClusterRequest {
  method: string;
  path: string;
  query: URLSearchParams;
  contentType: string;
  /** Undefined when it had none. */
  body: unknown;
}

/** What a request is about. */
interface Target {
  kind: ResourceKind;
  namespace?: string;
  name?: string;
  subresource?: string;
}

interface ClusterOptions {
  /** Those that it knows beside the usual ones. */
  kinds?: readonly ResourceKind[];
}

/**
 * A Kubernetes API server that behaves on the wire as a real one does, but has neither machines nor controllers: what a test
 * puts there stays as it is. Whoever starts it disposes it.
 */
export class TestCluster {
  /**
   * Stays the same after `disconnect` and `connect`, which take the same port again.
   */
  readonly url: string;
  /** What was asked, the oldest first. */
  readonly requests: ClusterRequest[] = [];
  readonly objects = new ClusterObjects();
  readonly certificate: string;
  /** Awaited before each answer: it can delay or watch the request, or throw a `ClusterFailure` to answer it with that. */
  beforeAnswer: (request: ClusterRequest) => unknown = () => undefined;
  /** Why the user may not do something; undefined for what is allowed. */
  refuse: (attributes: V1ResourceAttributes) => string | undefined = () => undefined;
  readonly #folder: string;
  readonly #server: https.Server;
  /**
   * Kept because a server waits for its open connections when it closes, and a watch can stay open
   * for half an hour.
   */
  readonly #sockets = new Set<Socket>();
  readonly #kinds: readonly ResourceKind[];
  /** What is left of lists that are read in parts. */
  readonly #continued = new Map<string, { version: number; objects: ClusterObject[] }>();
  #token = createToken();

  /**
   * The server has to listen already, as its port goes into the address.
   */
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
    this.url = `https://localhost:${(server.address() as AddressInfo).port}`;
    server.on('connection', (socket: Socket) => {
      this.#sockets.add(socket);
      socket.on('close', () => this.#sockets.delete(socket));
    });
    server.on('request', (request, response) => void this.#answer(request, response));
  }

  /** It has the namespace `default`. */
  static async start({ kinds = [] }: ClusterOptions = {}): Promise<TestCluster> {
    const folder = await mkdtemp(join(tmpdir(), 'velkor-cluster-'));
    const { key, cert } = await createCertificate(folder);
    const server = https.createServer({ key, cert });
    // Port 0 lets the system choose a free one, so several clusters can run side by side.
    await new Promise<void>(resolve => server.listen(0, 'localhost', resolve));
    const cluster = new TestCluster(folder, server, cert, [...RESOURCE_KINDS, ...kinds]);
    cluster.put({
      apiVersion: 'v1',
      kind: 'Namespace',
      metadata: { name: 'default' },
      status: { phase: 'Active' },
    });
    return cluster;
  }

  /**
   * Works for a disconnected cluster, too: closing a server that doesn't run calls back with an
   * error, which `disconnect` takes as the end.
   */
  async dispose(): Promise<void> {
    this.objects.dispose();
    await this.disconnect();
    await rm(this.#folder, { recursive: true, force: true });
  }

  /** What its user has to send. */
  get token(): string {
    return this.#token;
  }

  /** From now on only a new token opens the cluster. */
  expireToken(): void {
    // Watches that are open go on, since the token is checked once, at the start of a request.
    this.#token = createToken();
  }

  /** Ends every connection, as a short failure of the network does. */
  cutConnections(): void {
    for (const socket of this.#sockets) socket.destroy();
  }

  /** Can't be reached until it is connected again. */
  async disconnect(): Promise<void> {
    // The order matters: closing first lets no new connection in, and cutting before the wait ends
    // the watches that `close` would otherwise wait for.
    const closed = new Promise(resolve => this.#server.close(resolve));
    this.cutConnections();
    await closed;
  }

  async connect(): Promise<void> {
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
    const previous = name === undefined ? undefined : this.objects.find(kind, name, namespace);
    // The new object takes the place of the whole old one. Unlike a request, `put` goes through
    // neither `checkObject` nor a check that the namespace exists.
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

  /** Takes an object away at once. */
  remove(plural: string, name: string, namespace?: string): void {
    this.objects.delete(this.#kindOf(plural), this.get(plural, name, namespace), { gracePeriodSeconds: 0 });
  }

  /**
   * Requests give the group, where an empty one is the core group. Tests leave it out and get the
   * first kind with that plural, the usual ones before those given to `start`.
   */
  #kindOf(plural: string, group?: string): ResourceKind {
    const kind = this.#kinds.find(
      candidate => candidate.plural === plural && (group === undefined || candidate.group === group),
    );
    if (kind) return kind;
    throw new ClusterFailure(404, 'NotFound', 'the server could not find the requested resource');
  }

  async #answer(message: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      const request = await readRequest(message);
      // Recorded before the checks, so a test also finds requests that are refused.
      this.requests.push(request);
      await this.beforeAnswer(request);
      const { path } = request;
      this.#authenticate(message, path);
      if (['/readyz', '/livez', '/healthz'].includes(path)) return void response.end('ok');
      const description = describeCluster(path, this.#kinds);
      const [code, answer] = description ? [200, description] : await this.#respond(request, response);
      if (answer !== undefined) send(response, code, answer);
    } catch (error: unknown) {
      const failure =
        error instanceof ClusterFailure ? error : new ClusterFailure(500, 'InternalError', String(error));
      // Once a watch has sent its headers, no status can follow; a broken connection is all that
      // is left to tell the client.
      if (!response.headersSent) send(response, failure.code, failure.status);
      else response.destroy();
    }
  }

  /**
   * A wrong token is refused even for `/readyz`, while a request without one may see the four open
   * paths.
   */
  #authenticate({ headers: { authorization } }: IncomingMessage, path: string): void {
    if (authorization === `Bearer ${this.#token}`) return;
    if (!authorization && ['/readyz', '/livez', '/healthz', '/version'].includes(path)) return;
    throw new ClusterFailure(401, 'Unauthorized', 'Unauthorized');
  }

  /** Without an answer when the response goes on. */
  async #respond(request: ClusterRequest, response: ServerResponse): Promise<[number, unknown]> {
    const { method, path, query, body } = request;
    // Comes before `#authorize`: a user may ask about permissions whatever they are.
    if (path === '/apis/authorization.k8s.io/v1/selfsubjectaccessreviews') return [201, this.#review(body)];
    const target = this.#findTarget(path);
    const { kind, namespace, name, subresource } = target;
    const isWatch = method === 'GET' && !name && ['true', '1'].includes(query.get('watch') ?? '');
    this.#authorize(isWatch ? 'watch' : verbOf(method, name), target);
    // Carried out like any other request, a dry run would really change the objects.
    if (query.get('dryRun')) throw new ClusterFailure(400, 'BadRequest', 'this cluster makes no dry runs');
    if (subresource === 'scale') return [200, this.#scale(request, target)];
    if (isWatch) return [200, this.#watch(request, target, response)];
    if (method === 'GET')
      return [200, name ? this.objects.get(kind, name, namespace) : this.#list(query, target)];
    if (method === 'POST') return [201, this.#create(body as ClusterObject, target)];
    if (method === 'DELETE') return [200, this.#delete(body as V1DeleteOptions | undefined, query, target)];
    return [200, this.#change(request, target)];
  }

  #findTarget(path: string): Target {
    // Decoded after splitting, so an encoded slash stays within its segment.
    const segments = path.split('/').slice(1).map(decodeURIComponent);
    // `/api/v1/pods` belongs to the core group with the empty name, `/apis/apps/v1/deployments` to
    // `apps`; what is left starts with the plural or with `namespaces`.
    const [group, parts] = segments[0] === 'api' ? ['', segments.slice(2)] : [segments[1], segments.slice(3)];
    // `namespaces/dev/pods` is about pods in `dev`, but `namespaces/dev` and
    // `namespaces/dev/status` are about the namespace itself, so there `namespaces` is the plural
    // and `dev` the name.
    const isInNamespace =
      parts[0] === 'namespaces' && parts.length > 2 && !['status', 'finalize'].includes(parts[2] ?? '');
    const namespace = isInNamespace ? parts[1] : undefined;
    const [plural = '', name, subresource] = isInNamespace ? parts.slice(2) : parts;
    const kind = this.#kindOf(plural, group);
    if (subresource && !kind.subresources?.includes(subresource))
      throw new ClusterFailure(404, 'NotFound', 'the server could not find the requested resource');
    return { kind, namespace, name, subresource };
  }

  #review(body: unknown): unknown {
    const review = body as { spec?: { resourceAttributes?: V1ResourceAttributes } };
    // The same function decides in `#authorize`, so a review foretells what a request will meet.
    const reason = this.refuse(review.spec?.resourceAttributes ?? {});
    return { ...review, status: { allowed: reason === undefined, reason } };
  }

  #authorize(verb: string, { kind: { group, plural }, namespace, name, subresource }: Target): void {
    const resource = subresource ? `${plural}/${subresource}` : plural;
    const reason = this.refuse({ verb, group, resource: plural, subresource, namespace, name });
    if (reason === undefined) return;
    const place = namespace ? `in the namespace "${namespace}"` : 'at the cluster scope';
    const message = `${resource}${name ? ` "${name}"` : ''} is forbidden: User "tester" cannot ${verb} resource "${resource}" in API group "${group}" ${place}: ${reason}`;
    throw new ClusterFailure(403, 'Forbidden', message, { name, kind: plural });
  }

  #list(query: URLSearchParams, { kind, namespace }: Target): unknown {
    // A missing limit and 0 both become infinity, so the list comes whole and nothing is left
    // over.
    const limit = Number(query.get('limit') ?? 0) || Number.POSITIVE_INFINITY;
    const token = query.get('continue');
    let rest = token ? this.#continued.get(token) : undefined;
    if (token && !rest)
      throw new ClusterFailure(
        410,
        'Expired',
        'The provided continue parameter is too old to display a consistent list result.',
      );
    // Later parts come from what the first one saw, with its version, so changes in between don't
    // move objects from one part to another; a watch from that version reports them.
    rest ??= {
      version: this.objects.version,
      objects: this.objects.list(kind, namespace).filter(selectObjects(query)),
    };
    // With five objects and a limit of 2, the parts have two, two and one; the first says that
    // three remain, and the last has no token.
    const objects = rest.objects.slice(limit);
    const continued = objects.length ? createToken() : undefined;
    if (continued) this.#continued.set(continued, { ...rest, objects });
    const metadata = {
      resourceVersion: String(rest.version),
      continue: continued,
      remainingItemCount: objects.length || undefined,
    };
    const head = { kind: `${kind.kind}List`, apiVersion: apiVersionOf(kind), metadata };
    const items = rest.objects.slice(0, limit).map(object => textInList(object, kind));
    // The closing brace of the head is cut off and the items are set in as text, so kept texts
    // needn't be written anew.
    return `${JSON.stringify(head).slice(0, -1)},"items":[${items.join(',')}]}`;
  }

  /**
   * Nothing is awaited from reading the missed changes to `onChange`, so no change can slip in
   * between and be lost or told twice.
   */
  #watch({ query }: ClusterRequest, { kind, namespace }: Target, response: ServerResponse): undefined {
    const selects = selectObjects(query);
    const isShown = (object?: ClusterObject): boolean =>
      Boolean(object && (!namespace || object.metadata.namespace === namespace) && selects(object));
    const write = (type: string, object: unknown): void =>
      void response.write(`${JSON.stringify({ type, object })}\n`);
    response.writeHead(200, { 'content-type': 'application/json' });
    response.flushHeaders();

    const version = Number(query.get('resourceVersion') ?? 0);
    // Without a version, or with 0, the watch begins with the present objects instead of changes.
    // Otherwise a missing result means that the version is too old, and the client has to list
    // again.
    const missed = version ? this.objects.changesSince(version) : [];
    if (!missed) {
      const message = `too old resource version: ${version} (${this.objects.version})`;
      write('ERROR', new ClusterFailure(410, 'Expired', message).status);
      return void response.end();
    }
    // Tells a change as it looks through the selectors: a pod that loses the label asked for
    // counts as `DELETED`, one that gains it as `ADDED`, though both were merely modified. What is
    // shown neither before nor after isn't mentioned.
    const tell: Parameters<ClusterObjects['onChange']>[0] = change => {
      if (change.kind !== kind) return;
      const [isNow, wasBefore] = [isShown(change.object), isShown(change.previous)];
      if (change.type === 'DELETED' ? isNow : !isNow && wasBefore) write('DELETED', change.object);
      else if (change.type !== 'DELETED' && isNow) write(wasBefore ? 'MODIFIED' : 'ADDED', change.object);
    };
    if (!version)
      for (const object of this.objects.list(kind, namespace)) if (selects(object)) write('ADDED', object);
    for (const change of missed) tell(change);
    const stop = this.objects.onChange(tell);

    const seconds = Number(query.get('timeoutSeconds') ?? 0) || 1800;
    const end = setTimeout(() => {
      // The watch lasts half an hour unless the client names another time. The bookmark gives it
      // the newest version to go on from, even when its last event is long past.
      const metadata = { resourceVersion: String(this.objects.version), creationTimestamp: null };
      if (query.get('allowWatchBookmarks') === 'true')
        write('BOOKMARK', { kind: kind.kind, apiVersion: apiVersionOf(kind), metadata });
      response.end();
    }, seconds * 1000);
    // Comes however the watch ends. Without it, the listener would go on writing to a dead
    // response and the timer would keep the process alive.
    response.on('close', () => {
      clearTimeout(end);
      stop();
    });
  }

  #create(object: ClusterObject, { kind, namespace }: Target): ClusterObject {
    this.#checkPlace(object, namespace);
    if (namespace && !this.list('namespaces').some(({ metadata }) => metadata.name === namespace))
      throw new ClusterFailure(404, 'NotFound', `namespaces "${namespace}" not found`, {
        name: namespace,
        kind: 'namespaces',
      });
    // A client's status is ignored for the usual kinds but kept for custom ones. A new pod is
    // `Pending` and stays so until somebody writes another status, as nothing here runs it.
    const { status, ...written } = object;
    if (written.metadata?.name) checkObject({ ...written, kind: kind.kind });
    const begun = kind.kind === 'Pod' ? { ...written, status: { phase: 'Pending' } } : written;
    return this.objects.create(kind, kind.isCustom ? object : begun, namespace);
  }

  #checkPlace({ metadata }: WrittenObject, namespace: string | undefined): void {
    if (metadata?.namespace && metadata.namespace !== namespace)
      throw new ClusterFailure(
        400,
        'BadRequest',
        `the namespace of the provided object does not match the namespace sent on the request`,
      );
  }

  #change(
    { method, body, contentType }: ClusterRequest,
    { kind, namespace, name = '', subresource }: Target,
  ): ClusterObject {
    const previous = this.objects.get(kind, name, namespace);
    const changed = (
      method === 'PUT' ? body : patchObject(previous, body, contentType, kind.isCustom)
    ) as ClusterObject;
    this.#checkPlace(changed, namespace);
    // Other fields that were sent along are dropped here, just as the ordinary path below drops
    // the status where the kind has that subresource.
    if (subresource === 'status')
      return this.objects.replace(kind, previous, { ...previous, status: changed.status });
    const hasStatus = kind.subresources?.includes('status');
    const written = hasStatus ? { ...changed, status: previous.status } : changed;
    checkObject({ ...written, kind: kind.kind }, previous);
    return this.objects.replace(kind, previous, written);
  }

  #scale({ method, body, contentType }: ClusterRequest, { kind, namespace, name = '' }: Target): unknown {
    const workload = this.objects.get(kind, name, namespace);
    const scale = ({ metadata, spec, status }: ClusterObject): ClusterObject => ({
      apiVersion: 'autoscaling/v1',
      kind: 'Scale',
      metadata,
      spec: { replicas: spec?.replicas ?? 1 },
      status: { replicas: status?.replicas ?? 0 },
    });
    if (method === 'GET') return scale(workload);
    // The patch applies to the `Scale`, not to the workload, of whose spec nothing but the
    // replicas changes. A body without them sets 0.
    const changed = (
      method === 'PUT' ? body : patchObject(scale(workload), body, contentType)
    ) as ClusterObject;
    const spec = { ...workload.spec, replicas: changed.spec?.replicas ?? 0 };
    return scale(this.objects.replace(kind, workload, { ...workload, spec }));
  }

  #delete(
    options: V1DeleteOptions | undefined,
    query: URLSearchParams,
    { kind, namespace, name }: Target,
  ): unknown {
    const grace = query.get('gracePeriodSeconds');
    const propagationPolicy = query.get('propagationPolicy') ?? undefined;
    // The body comes last and so wins over the query. A grace period of `0` in the query counts,
    // because the text isn't empty.
    const chosen = { propagationPolicy, ...(grace && { gracePeriodSeconds: Number(grace) }), ...options };
    if (name) {
      const object = this.objects.delete(kind, this.objects.get(kind, name, namespace), chosen);
      // An object that is still there after the deletion is sent back itself; when it is gone, a
      // `Success` status names it.
      if (this.objects.find(kind, name, namespace)) return object;
      const details = { name, kind: kind.plural, uid: object.metadata.uid };
      return { kind: 'Status', apiVersion: 'v1', metadata: {}, status: 'Success', details };
    }
    const objects = this.objects.list(kind, namespace).filter(selectObjects(query));
    for (const object of objects) this.objects.delete(kind, object, chosen);
    return { kind: `${kind.kind}List`, apiVersion: apiVersionOf(kind), metadata: {}, items: objects };
  }
}

const createToken = (): string => randomBytes(16).toString('hex');

/**
 * `watch` isn't among them, as it depends on the query and `#respond` chooses it. Methods without
 * an entry count as `patch`.
 */
function verbOf(method: string, name: string | undefined): string {
  if (method === 'GET') return name ? 'get' : 'list';
  if (method === 'DELETE') return name ? 'delete' : 'deletecollection';
  return { POST: 'create', PUT: 'update' }[method] ?? 'patch';
}

async function readRequest(message: IncomingMessage): Promise<ClusterRequest> {
  const { pathname: path, searchParams: query } = new URL(message.url ?? '', 'https://localhost');
  const [contentType = ''] = (message.headers['content-type'] ?? '').split(';');
  const content = await text(message);
  const body = content ? JSON.parse(content) : undefined;
  return { method: message.method ?? '', path, query, contentType, body };
}

function send(response: ServerResponse, code: number, answer: unknown): void {
  // Lists arrive as finished JSON, which a second `stringify` would put in quotes.
  const content = typeof answer === 'string' ? answer : JSON.stringify(answer);
  response.writeHead(code, { 'content-type': 'application/json' }).end(content);
}

/**
 * Keyed by the object itself, so the text holds as long as a change makes a new object; one
 * altered in place would keep its old text. Entries go when their object does.
 */
const texts = new WeakMap<ClusterObject, string>();

/** In lists, objects of the usual kinds don't say what they are. Lists of thousands are sent often while hardly any differs. */
function textInList(object: ClusterObject, { isCustom }: ResourceKind): string {
  const { apiVersion, kind, ...fields } = object;
  const content = texts.get(object) ?? JSON.stringify(isCustom ? object : fields);
  texts.set(object, content);
  return content;
}
