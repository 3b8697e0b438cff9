/*
 * Gives an engine client the operations whose addresses lie under `/libvelkor/`. Each method
 * escapes the names in its path and picks the texts for the statuses that may come back;
 * `toRequest` adds the version and the query, and the inherited `transport` sends the result. Most
 * go through `#ask`, which parses the answer, while attaching needs the connection itself and
 * generated YAML stays text. The class keeps no state of its own, and nothing compares an answer
 * with the declared type.
 */
import type { Duplex, Readable } from 'node:stream';
import type { EngineReport } from '@velkor-desktop/core-api/engine-info';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import type { KubePlayReport } from '@velkor-desktop/core-api/kube-play';
import type { ManifestInspectInfo } from '@velkor-desktop/core-api/manifest-info';
import type { PodCreateOptions, PodInfo } from '@velkor-desktop/core-api/pod-info';
import type { VelkorContainerSpec } from '@velkor-desktop/core-api/velkor-container-spec';
import { DETACH_KEYS } from './detachKeys.ts';
import { EngineClient } from './EngineClient.ts';
import { EngineError } from './EngineError.ts';
import type { EngineRequest } from './EngineModem.ts';
import { encodeName } from './encodeName.ts';
import { parseAnswer } from './parseAnswer.ts';
import { toQueryString } from './toQueryString.ts';

/** A container as a Velkor engine lists it. */
export interface VelkorContainer {
  Id: string;
  /** Without slashes. */
  Names: string[];
  Image: string;
  ImageID: string;
  Command?: string[] | null;
  /** A date text. */
  Created: string;
  /** Seconds since the Unix epoch. */
  StartedAt: number;
  State: string;
  IsInfra: boolean;
  Labels?: Record<string, string> | null;
  Ports?: VelkorPort[] | null;
}

interface VelkorPort {
  container_port: number;
  host_port: number;
  host_ip: string;
  protocol: string;
}

/**
 * Lacks the three fields that tell which engine a pod belongs to and of what kind it is, so they
 * have to be added before it can serve as a `PodInfo`.
 */
export type VelkorPod = Omit<PodInfo, 'engineId' | 'engineName' | 'kind'>;

/** An image as a Velkor engine lists it. */
export type VelkorImage = Omit<
  EngineImageInfo,
  'engineId' | 'engineName' | 'engineType' | 'Digest' | 'isManifest' | 'manifests'
> & { Digest?: string; isManifestList?: boolean };

interface VelkorInfo {
  host: {
    cpus: number;
    cpuUtilization: { idlePercent: number };
    memTotal: number;
    memFree: number;
    memAvailable?: number;
  };
  store: { graphRootAllocated: number; graphRootUsed: number };
  version: { Version: string };
}

export interface VelkorImageQuery {
  /** Intermediate images too. */
  all?: boolean;
  digests?: boolean;
  /**
   * A record is turned into JSON on its way into the address; a string goes as it is, so it must
   * be JSON already if the engine is to get the same.
   */
  filters?: string | Record<string, string[]>;
}

/**
 * Texts for the message of an `EngineError`, by status. They don't decide what fails: a status
 * without an entry is refused too, as "unexpected".
 */
type Reasons = Record<number, string>;

const SERVER_ERROR: Reasons = { 500: 'server error' };
const BAD_PARAMETER: Reasons = { 400: 'bad parameter', ...SERVER_ERROR };
const CREATION: Reasons = { 400: 'bad parameter in request', 409: 'status conflict', ...SERVER_ERROR };
const POD: Reasons = { 404: 'no such pod', ...SERVER_ERROR };
const POD_END: Reasons = { 304: 'pod already stopped', ...POD };
const MANIFEST: Reasons = { 404: 'no such manifest', ...SERVER_ERROR };

/**
 * `version`, `query` and `body` are worked into the request by `toRequest`; the picked fields
 * reach the modem unchanged.
 */
interface Options extends Pick<EngineRequest, 'headers' | 'file' | 'abortSignal'> {
  version?: string;
  query?: object;
  body?: object;
}

/** The client of a Velkor engine, which has operations of its own beside those that it shares with Docker. */
export class LibvelkorApiExtension extends EngineClient {
  listVelkorContainers(options: { all?: boolean } = {}): Promise<VelkorContainer[]> {
    return this.#ask('GET', 'containers/json', BAD_PARAMETER, { query: options });
  }

  createVelkorContainer(spec: VelkorContainerSpec): Promise<{ Id: string }> {
    const reasons = { ...CREATION, 404: 'no such container' };
    return this.#ask('POST', 'containers/create', reasons, { body: spec });
  }

  velkorListImages({ all, digests, filters }: VelkorImageQuery = {}): Promise<VelkorImage[]> {
    // Names the three fields one by one, so nothing else that the caller's object carries gets
    // into the address. Those left undefined are dropped, but false is sent.
    return this.#ask('GET', 'images/json', SERVER_ERROR, { query: { all, digests, filters } });
  }

  listPods(): Promise<VelkorPod[]> {
    return this.#ask('GET', 'pods/json', BAD_PARAMETER);
  }

  /** The terminal of the container's own process. */
  velkorAttach(containerId: string): Promise<Duplex> {
    const path = `containers/${encodeName(containerId)}/attach`;
    // All of this goes into the address, where the keys begin as `ctrl-%5E%2Cctrl-@`, since
    // `encodeName` puts the @ back.
    const query = { stdin: true, stdout: true, stderr: true, detachKeys: DETACH_KEYS };
    return this.transport.connect(
      toRequest('POST', path, { 404: 'no such container', ...SERVER_ERROR }, { query }),
    );
  }

  pruneAllImages(all: boolean): Promise<EngineReport> {
    // Undefined keeps the parameter out of the address: false asks for `images/prune`, true for
    // `images/prune?all=true`.
    return this.#ask('POST', 'images/prune', BAD_PARAMETER, { query: { all: all || undefined } });
  }

  createPod(options: PodCreateOptions): Promise<{ Id: string }> {
    return this.#ask('POST', 'pods/create', CREATION, { body: options });
  }

  getPodInspect(podId: string): Promise<Record<string, unknown>> {
    return this.#ask('GET', `pods/${encodeName(podId)}/json`, POD);
  }

  async startPod(podId: string): Promise<EngineReport> {
    const reasons = { ...POD, 304: 'pod already started', 409: 'unexpected error' };
    try {
      // Without `await` the promise would leave the `try` before it is rejected, and the `catch`
      // would never see the refusal.
      return await this.#ask('POST', `pods/${encodeName(podId)}/start`, reasons);
    } catch (error: unknown) {
      const failures = failuresOf(error);
      // The new error is no `EngineError`, so callers find no `statusCode` on it. Whatever isn't a
      // 409 with a list of failures is passed on as it came.
      throw failures ? new Error(failures.join(' ')) : error;
    }
  }

  unpausePod(podId: string): Promise<EngineReport> {
    return this.#ask('POST', `pods/${encodeName(podId)}/unpause`, { ...POD, 409: 'unexpected error' });
  }

  stopPod(podId: string): Promise<EngineReport> {
    // A pod that has already stopped answers 304, which the modem's `fetch` turns into an empty
    // text and `parseAnswer` into undefined. The promise then resolves without a report.
    return this.#ask('POST', `pods/${encodeName(podId)}/stop`, POD_END);
  }

  restartPod(podId: string): Promise<EngineReport> {
    return this.#ask('POST', `pods/${encodeName(podId)}/restart`, POD_END);
  }

  removePod(podId: string, options: { force?: boolean } = {}): Promise<EngineReport> {
    return this.#ask('DELETE', `pods/${encodeName(podId)}`, POD_END, { query: options });
  }

  prunePods(): Promise<EngineReport> {
    return this.#ask('POST', 'pods/prune', SERVER_ERROR);
  }

  /** Kubernetes YAML for containers and pods. */
  generateKube(names: string[]): Promise<string> {
    // Goes past `parseAnswer`, which would turn a text that happens to be JSON into a value. The
    // names repeat their key: `['a', 'd']` becomes `names=a&names=d`.
    return this.transport.fetch(toRequest('GET', 'generate/kube', SERVER_ERROR, { query: { names } }));
  }

  /** Plays Kubernetes YAML, or an archive of it with the folders that its images are built from. */
  playKube(
    source: string | Readable,
    {
      replace,
      isArchive,
      abortSignal,
    }: { replace?: boolean; isArchive?: boolean; abortSignal?: AbortSignal } = {},
  ): Promise<KubePlayReport> {
    // A string is the path of a file to read, not the YAML itself, because the modem opens it with
    // `createReadStream`. The modem marks every file as a tar archive; the content type given here
    // replaces that, since a request's own headers are applied last. Without `replace` the
    // parameter is left out.
    return this.#ask('POST', 'play/kube', SERVER_ERROR, {
      query: { replace: replace || undefined },
      file: source,
      headers: { 'Content-Type': isArchive ? 'application/x-tar' : 'application/yaml' },
      abortSignal,
    });
  }

  velkorInfo(): Promise<VelkorInfo> {
    return this.#ask('GET', 'info', SERVER_ERROR);
  }

  velkorPushManifest(
    { name, destination }: { name: string; destination: string },
    authconfig?: object,
  ): Promise<EngineReport> {
    // Escapes slashes and colons too, unlike `encodeName`, so that each name stays one segment of
    // the path: `host/app:1` becomes `host%2Fapp%3A1`.
    const path = `manifests/${encodeURIComponent(name)}/registry/${encodeURIComponent(destination)}`;
    const auth = authconfig && Buffer.from(JSON.stringify(authconfig)).toString('base64');
    return this.#ask(
      'POST',
      path,
      { ...MANIFEST, 400: 'bad parameter in request' },
      {
        query: { all: true },
        body: { all: 'true' },
        headers: auth ? { 'X-Registry-Auth': auth } : undefined,
      },
    );
  }

  velkorCreateManifest(options: { name: string; images: string[] }): Promise<{ Id: string }> {
    const reasons = { 400: 'bad parameter in request', 404: 'no such image', ...SERVER_ERROR };
    // The name is sent twice, escaped in the address and as it is in the body, which is the whole
    // of the options.
    return this.#ask('POST', `manifests/${encodeURIComponent(options.name)}`, reasons, { body: options });
  }

  velkorInspectManifest(name: string): Promise<ManifestInspectInfo> {
    return this.#ask('GET', `manifests/${encodeURIComponent(name)}/json`, MANIFEST);
  }

  velkorRemoveManifest(name: string): Promise<EngineReport> {
    return this.#ask('DELETE', `manifests/${encodeURIComponent(name)}`, MANIFEST);
  }

  /** The full names that a short one may stand for. */
  resolveShortnameImage(name: string): Promise<{ Names?: string[] | null }> {
    // `encodeURIComponent` leaves dots alone, so they are replaced by hand:
    // `registry.example.com/app` becomes `registry%2Eexample%2Ecom%2Fapp`. Nothing escapes the
    // path again later, which would spoil the percent signs.
    const segment = encodeURIComponent(name).replaceAll('.', '%2E');
    return this.#ask('GET', `images/${segment}/resolve`, BAD_PARAMETER, { version: 'v5.0.0' });
  }

  updateNetwork(
    networkId: string,
    addDNSServers: string[],
    removeDNSServers: string[],
  ): Promise<EngineReport> {
    // Both lists are sent even when they are empty, as `[]`.
    return this.#ask('POST', `networks/${encodeName(networkId)}/update`, BAD_PARAMETER, {
      body: { adddnsservers: addDNSServers, removednsservers: removeDNSServers },
    });
  }

  removeSecret(secretId: string): Promise<EngineReport> {
    return this.#ask('DELETE', `secrets/${encodeName(secretId)}`, BAD_PARAMETER);
  }

  /** Takes the engine's answer for what the operation says that it is. */
  async #ask<Answer>(method: string, path: string, reasons: Reasons, options?: Options): Promise<Answer> {
    // An empty answer gives undefined, and one that isn't JSON gives its text, whatever type the
    // calling method declares.
    return parseAnswer(await this.transport.fetch(toRequest(method, path, reasons, options)));
  }
}

/**
 * Expects a path whose names are already escaped. The address never ends with a question mark, as
 * an empty query adds nothing, so the modem treats `options` as the body and not as a query. It
 * sends them for POST alone, and leaves the body empty when they have no fields; a `body` given
 * with GET or DELETE wouldn't be sent.
 */
function toRequest(
  method: string,
  path: string,
  statusCodes: Reasons,
  { version = 'v4.2.0', query = {}, body = {}, ...rest }: Options = {},
): EngineRequest {
  return {
    method,
    path: `/${version}/libvelkor/${path}${toQueryString(query)}`,
    options: { ...body },
    statusCodes,
    ...rest,
  };
}

/** What kept the containers of a pod from starting, each in its own words. */
function failuresOf(error: unknown): string[] | undefined {
  // Undefined tells `startPod` to throw the error that it caught.
  if (!(error instanceof EngineError) || error.statusCode !== 409) return undefined;
  const { json } = error;
  if (typeof json !== 'object' || json === null || !('Errs' in json)) return undefined;
  // The entries are of unknown type, so each is made a text: `{"Errs":["first","second"]}` gives
  // two, which `startPod` joins to "first second".
  return Array.isArray(json.Errs) ? json.Errs.map(String) : undefined;
}
