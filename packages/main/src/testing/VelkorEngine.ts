/*
 * Listens on a Unix socket and tells three sorts of traffic apart. Requests below the native path,
 * or for the few things this engine does in its own way, are recorded and run from a table of
 * operations. Other requests are piped to the Docker socket and back, and upgraded connections are
 * joined to Docker byte by byte. Pods, secrets and manifests live in plain fields, while the
 * containers of pods are real ones in Docker, so pod operations change Docker first and the fields
 * afterwards. Changes to pods and secrets are also written into the responses of those who follow
 * Docker's events.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import { connect } from 'node:net';
import type { Duplex } from 'node:stream';
import { text } from 'node:stream/consumers';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import type { ContainerInfo as DockerContainer } from 'dockerode';
import { z } from 'zod';
import { EngineModem } from '../engines/client/EngineModem.ts';
import type { VelkorContainer, VelkorPod } from '../engines/client/LibvelkorApiExtension.ts';
import { parseAnswer } from '../engines/client/parseAnswer.ts';

/** A request to the engine's own API. */
interface NativeRequest {
  /** Method and path behind the version, such as `GET pods/json`. */
  operation: string;
  query: URLSearchParams;
  body: unknown;
}

/**
 * The name is the decoded text of the first star in the operation's pattern, or empty when the
 * path matched without one. A result may be a promise, since `#run` awaits it.
 */
type Operation = (request: NativeRequest, name: string) => unknown;

const Named = z.object({ name: z.string() });
const Manifest = z.object({ images: z.array(z.string()) });
const Secret = z.object({
  Name: z.string(),
  Data: z.string(),
  Labels: z.record(z.string(), z.string()).optional(),
});
const ContainerSpec = z.object({
  name: z.string().optional(),
  pod: z.string().optional(),
  image: z.string(),
  command: z.array(z.string()).optional(),
  env: z.record(z.string(), z.string()).optional(),
  labels: z.record(z.string(), z.string()).optional(),
  terminal: z.boolean().optional(),
  stdin: z.boolean().optional(),
});

/** What both kinds of engine have, but this one does in its own way. */
const OWN_PATHS = /^\/(secrets|version$|volumes\/prune$)/;

const newId = (): string => randomBytes(32).toString('hex');

/**
 * Stands in for a Velkor engine. A real Docker engine does what both kinds can do; what only Velkor engines have is kept in
 * memory, where tests may read and change it.
 */
export class VelkorEngine {
  readonly socketPath: string;
  version = '5.8.0';
  /**
   * The statuses in here are brought up to date when the pods are listed; in between they are
   * those of the last list or change.
   */
  readonly pods: VelkorPod[] = [];
  readonly secrets: { ID: string; CreatedAt: string; Spec: z.infer<typeof Secret> }[] = [];
  readonly manifests = new Map<string, string[]>();
  /** What the engine was asked for that no Docker engine answers. */
  readonly requests: NativeRequest[] = [];
  readonly #docker: EngineModem;
  readonly #server = createServer((message, response) => this.#answer(message, response));
  /** Those who follow the events. */
  readonly #followers = new Set<ServerResponse>();

  /**
   * Private because an engine is of no use until its server listens, which `start` waits for.
   */
  private constructor(docker: Pick<DockerEngine, 'socketPath'>, socketPath: string) {
    this.#docker = new EngineModem(docker.socketPath);
    this.socketPath = socketPath;
    this.#server.on('upgrade', (message, socket) => this.#connect(message, socket));
  }

  /**
   * The socket lies beside Docker's unless a path is given. A failure to listen rejects the
   * promise, because `once` rejects on an `error` event.
   */
  static async start(
    docker: Pick<DockerEngine, 'socketPath'>,
    socketPath = `${docker.socketPath}.velkor`,
  ): Promise<VelkorEngine> {
    const engine = new VelkorEngine(docker, socketPath);
    await once(engine.#server.listen(engine.socketPath), 'listening');
    return engine;
  }

  /**
   * Closing alone would leave open responses such as event streams running, so their connections
   * are ended, too.
   */
  dispose(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  /** By method and path; a star stands for a name or id. */
  readonly operations: Record<string, Operation> = {
    'GET containers/json': () => this.#listContainers(),
    'POST containers/create': ({ body }) => this.#createContainer(ContainerSpec.parse(body)),
    'GET images/*/resolve': (_, name) => ({ Names: [`docker.io/library/${name}`] }),
    'GET images/json': async () => {
      const images: { Id: string }[] = await this.#ask('GET', '/images/json');
      return images.map(image => ({ ...image, Id: image.Id.replace('sha256:', ''), Digest: image.Id }));
    },

    'POST images/prune': ({ query }) =>
      this.#ask('POST', `/images/prune?filters={"dangling":{"${!query.has('all')}":true}}`),

    'GET pods/json': () => this.#listPods(),
    'GET pods/*/json': (_, name) => this.#findPod(name),
    'POST pods/create': ({ body }) => ({ Id: this.#createPod(Named.parse(body).name).Id }),
    'POST pods/*/start': (_, name) => this.#change(name, 'start', 'Running'),
    'POST pods/*/restart': (_, name) => this.#change(name, 'restart', 'Running'),
    'POST pods/*/unpause': (_, name) => this.#change(name, 'unpause', 'Running'),
    'POST pods/*/stop': (_, name) => this.#change(name, 'stop', 'Exited'),
    'POST pods/prune': () =>
      this.pods.filter(pod => pod.Status === 'Exited').map(pod => this.#removePod(pod)),
    'DELETE pods/*': (_, name) => this.#removePod(this.#findPod(name)),

    'GET generate/kube': ({ query }) => this.#describeAsPod(query.getAll('names')),
    'POST play/kube': ({ body }) => {
      // Takes names that are indented by exactly two spaces, as below `metadata:`. A pod called
      // `web` there is found, but the name of a container, which stands deeper and behind a dash,
      // is not. Several documents in one body make several pods.
      const names = [...String(body).matchAll(/^ {2}name: (.+)$/gm)];
      return { Pods: names.map(([, name = '']) => ({ ID: this.#createPod(name).Id })) };
    },

    'POST manifests/*': ({ body }, name) => {
      // Parsed before it is stored, so a malformed body leaves an earlier manifest of that name as
      // it was.
      this.manifests.set(name, Manifest.parse(body).images);
      return { Id: name };
    },
    'GET manifests/*/json': (_, name) => ({
      manifests: (this.manifests.get(name) ?? notFound(name)).map(digest => ({ digest })),
    }),
    'DELETE manifests/*': (_, name) => this.manifests.delete(name) || notFound(name),

    'POST manifests/*/registry/*': (_, name) => ({ Id: this.manifests.has(name) ? name : notFound(name) }),

    'POST networks/*/update': () => undefined,
    'GET version': () => ({ Version: this.version, ApiVersion: '1.41' }),
    'POST volumes/prune': () => this.#ask('POST', '/volumes/prune'),

    'GET secrets': () => this.secrets,
    'GET secrets/*': (_, id) => this.secrets.find(secret => secret.ID === id) ?? notFound(id),
    'POST secrets/create': ({ body }) => {
      const secret = { ID: newId(), CreatedAt: new Date().toISOString(), Spec: Secret.parse(body) };
      this.secrets.push(secret);
      this.#announce('secret', 'create', secret.ID);
      return { ID: secret.ID };
    },
    'DELETE secrets/*': (_, id) => {
      const index = this.secrets.findIndex(secret => secret.ID === id);
      // `notFound` throws while the arguments are evaluated, before anything is cut out. A plain
      // -1 would make `splice` take away the last secret.
      this.secrets.splice(index === -1 ? notFound(id) : index, 1);
      this.#announce('secret', 'remove', id);
    },

    'GET info': () => ({
      host: { cpus: 4, cpuUtilization: { idlePercent: 90 }, memTotal: 8e9, memFree: 2e9, memAvailable: 6e9 },
      store: { graphRootAllocated: 1e11, graphRootUsed: 4e10 },
      version: { Version: this.version },
    }),
  };

  async #answer(message: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname, searchParams: query } = new URL(message.url ?? '/', 'http://engine');
    const [, native] = /^\/v[\d.]+\/libvelkor\/(.+)/.exec(pathname) ?? [];
    if (pathname === '/libvelkor/_ping') {
      response.end('OK');
    } else if (native || OWN_PATHS.test(pathname)) {
      // Either path ends up in the form of the keys of `operations`: `/secrets/abc` asked with GET
      // becomes `GET secrets/abc`.
      const operation = `${message.method} ${native ?? pathname.slice(1)}`;
      const asked = { operation, query, body: parseAnswer(await text(message)) };
      this.requests.push(asked);
      await this.#run(asked, response);
    } else {
      this.#forward(message, response);
    }
  }

  /**
   * Awaiting inside the `try` catches what an operation throws at once as well as what its promise
   * rejects with. `NotFound` becomes 404, anything else, such as a body that zod refuses, 500.
   */
  async #run(asked: NativeRequest, response: ServerResponse): Promise<void> {
    try {
      const answer = await this.#find(asked);
      // Strings go out as they are, since the description of a pod is finished text. An operation
      // without a result gives an empty body, because `JSON.stringify(undefined)` is undefined.
      response.end(typeof answer === 'string' ? answer : JSON.stringify(answer));
    } catch (error: unknown) {
      response.statusCode = error instanceof NotFound ? 404 : 500;
      response.end(JSON.stringify({ message: messageOf(error) }));
    }
  }

  /** Runs the operation that the request names. Names of operations come before those with a star in their place. */
  #find(asked: NativeRequest): unknown {
    const own = this.operations[asked.operation];
    if (own) return own(asked, '');
    for (const [pattern, operation] of Object.entries(this.operations)) {
      const match = new RegExp(`^${pattern.replaceAll('*', '([^/]+)')}$`).exec(asked.operation);
      if (match?.[1]) return operation(asked, decodeURIComponent(match[1]));
    }
    return notFound(asked.operation);
  }

  #forward(message: IncomingMessage, response: ServerResponse): void {
    const { method } = message;
    // Builds take a base image that is there, whatever processor it is for. Newer Docker engines would look for another one.
    const path = message.url?.replace(/(?<=\/build\?.*)platform=[^&]*/, '');
    const { socketPath } = this.#docker;
    // Otherwise Docker closes the connection with its answer, although the end of the question may still be on its way.
    const headers = { ...message.headers, connection: 'keep-alive' };
    // Without an agent, the request has a connection to itself, so destroying it below disturbs no
    // other request.
    const forwarded = request({ socketPath, method, path, headers, agent: false }, answer => {
      // How a body is wrapped is for each connection to say: those who ask in HTTP 1.0 get it as it is.
      const { 'transfer-encoding': _, ...own } = answer.headers;
      response.writeHead(answer.statusCode ?? 500, own);
      response.flushHeaders();
      answer.pipe(response);
      answer.on('error', () => response.destroy());
      // Joins only now that the headers are out; `#announce` writes straight into this response,
      // between Docker's own events.
      if (path?.startsWith('/events')) this.#followers.add(response);
    });
    forwarded.on('error', () => response.destroy());
    // Comes after a finished answer as well as when the client leaves. An event stream from Docker
    // would otherwise stay open with nobody reading it.
    response.on('close', () => {
      this.#followers.delete(response);
      forwarded.destroy();
    });
    message.pipe(forwarded);
  }

  /** Hands the whole connection over, for a terminal. */
  #connect({ method, url = '', rawHeaders }: IncomingMessage, socket: Duplex): void {
    // `/v5.0.0/libvelkor/containers/x/attach?stdin=1` becomes
    // `/containers/x/attach?stream=1&stdin=1`. Paths without that prefix or without a query stay
    // as they are.
    const path = url.replace(/^\/v[\d.]+\/libvelkor(.*\?)/, '$1stream=1&');
    // `rawHeaders` holds names at even and values at odd places: `Host` and `d` become a line
    // break and `Host: d`. Order, case and repeated headers survive.
    const headers = rawHeaders.map((value, index) => (index % 2 === 0 ? `\r\n${value}: ` : value)).join('');
    const docker = connect(this.#docker.socketPath);
    docker.write(`${method} ${path} HTTP/1.1${headers}\r\n\r\n`);
    docker.pipe(socket).pipe(docker);
    // `pipe` passes no errors on, and a socket's error without a listener would end the process.
    docker.on('error', () => socket.destroy());
    socket.on('error', () => docker.destroy());
  }

  #announce(Type: 'pod' | 'secret', Action: string, ID: string): void {
    const event = `${JSON.stringify({ Type, Action, Actor: { ID } })}\n`;
    for (const follower of this.#followers) follower.write(event);
  }

  #createPod(Name: string): VelkorPod {
    const pod = { Id: newId(), Name, Status: 'Created', Created: new Date().toISOString(), Containers: [] };
    this.pods.push(pod);
    this.#announce('pod', 'create', pod.Id);
    return pod;
  }

  async #listPods(): Promise<VelkorPod[]> {
    const containers = await this.#listContainers();
    const states = new Map(containers.map(({ Id, State }) => [Id, State]));
    for (const pod of this.pods) {
      for (const container of pod.Containers) container.Status = states.get(container.Id) ?? 'removed';
      // Running and exited containers together give `Degraded`, running ones alone `Running`,
      // exited and created ones `Exited`. Without containers the pod keeps its status, such as the
      // one that `#change` gave it.
      const statuses = new Set(pod.Containers.map(({ Status }) => Status));
      if (statuses.has('running')) pod.Status = statuses.size > 1 ? 'Degraded' : 'Running';
      else if (statuses.size > 0) pod.Status = statuses.has('exited') ? 'Exited' : 'Created';
    }
    return this.pods;
  }

  #findPod(name: string): VelkorPod {
    return this.pods.find(pod => pod.Id === name || pod.Name === name) ?? notFound(name);
  }

  async #change(name: string, action: string, status: string): Promise<object> {
    const pod = this.#findPod(name);
    // If Docker refuses for one container, neither the status changes nor an event goes out.
    await Promise.all(pod.Containers.map(({ Id }) => this.#ask('POST', `/containers/${Id}/${action}`)));
    pod.Status = status;
    this.#announce('pod', action, pod.Id);
    return { Id: pod.Id };
  }

  async #removePod(pod: VelkorPod): Promise<object> {
    await Promise.all(pod.Containers.map(({ Id }) => this.#ask('DELETE', `/containers/${Id}?force=true`)));
    // The position is looked up after the wait, not before: several removals can run at once, and
    // each one moves the pods behind it.
    this.pods.splice(this.pods.indexOf(pod), 1);
    this.#announce('pod', 'remove', pod.Id);
    return { Id: pod.Id };
  }

  async #createContainer(spec: z.infer<typeof ContainerSpec>): Promise<object> {
    const query = spec.name ? `?name=${spec.name}` : '';
    const created: { Id: string } = await this.#ask('POST', `/containers/create${query}`, {
      Image: spec.image,
      Cmd: spec.command,
      Env: Object.entries(spec.env ?? {}).map(([key, value]) => `${key}=${value}`),
      Labels: spec.labels,
      Tty: spec.terminal,
      OpenStdin: spec.stdin,
    });
    const Names = spec.name ?? created.Id.slice(0, 12);
    if (spec.pod) this.#findPod(spec.pod).Containers.push({ Id: created.Id, Names, Status: 'created' });
    return created;
  }

  /**
   * Stopped containers are included, as `#listPods` needs them to tell `exited` from `removed`.
   * Docker's `/web` becomes `web`, and its seconds become an ISO date in `Created` but stay a
   * number in `StartedAt`.
   */
  async #listContainers(): Promise<VelkorContainer[]> {
    const containers: DockerContainer[] = await this.#ask('GET', '/containers/json?all=true');
    return containers.map(({ Id, Names, Image, ImageID, Command, Created, State, Labels, Ports }) => ({
      ...{ Id, Image, State, Labels, IsInfra: false, StartedAt: Created },
      Names: Names.map(name => name.slice(1)),
      ImageID: ImageID.replace('sha256:', ''),
      Command: Command.split(' '),
      Created: new Date(Created * 1000).toISOString(),
      Ports: Ports.map(port => ({
        container_port: port.PrivatePort,
        host_port: port.PublicPort,
        host_ip: port.IP,
        protocol: port.Type,
      })),
    }));
  }

  /** JSON is YAML, too. */
  async #describeAsPod(names: string[]): Promise<string> {
    const pod = this.pods.find(({ Id, Name }) => names.includes(Id) || names.includes(Name));
    // The names may be those of a pod or of containers. The first pod that fits wins, and then its
    // containers alone are described.
    const ids = pod ? pod.Containers.map(({ Id }) => Id) : names;
    const containers = (await this.#listContainers())
      .filter(({ Id, Names }) => [Id, ...Names].some(name => ids.includes(name)))
      .map(({ Names: [name], Image, Ports }) => ({
        ...{ name, image: Image },
        // Each is there for both versions of the internet protocol.
        ports: [
          ...new Map(Ports?.map(port => [`${port.host_port}:${port.container_port}`, port])).values(),
        ].map(port => ({
          containerPort: port.container_port,
          hostPort: port.host_port,
        })),
      }));
    // Without a pod, a first container `web` gives the name `web-pod`. When nothing was found,
    // `notFound` throws from within the text and the request ends with 404.
    const name = pod?.Name ?? `${containers[0]?.name ?? notFound(names.join())}-pod`;
    const metadata = { name, labels: { app: name } };
    return JSON.stringify({ apiVersion: 'v1', kind: 'Pod', metadata, spec: { containers } }, undefined, 2);
  }

  async #ask<Answer>(method: string, path: string, options?: Record<string, unknown>): Promise<Answer> {
    return parseAnswer(await this.#docker.fetch({ method, path, options }));
  }
}

class NotFound extends Error {}

/**
 * Returning `never` lets it stand behind `??` and `||` as an expression, without changing the type
 * in front of it.
 */
function notFound(name: string): never {
  throw new NotFound(`no such object: ${name}`);
}
