import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

interface TestRelease {
  /** The owner, a slash and the name. */
  repository: string;
  tag: string;
  name?: string | null;
  prerelease?: boolean;
  assets?: Record<string, string>;
}

/** What a project publishes beside a program, for `sha256sum` to check it by. */
export function checksumFile(name: string, content: string): string {
  return `${createHash('sha256').update(content).digest('hex')} *${name}\n`;
}

/**
 * Answers as GitHub does for releases: lists are given in pages, and the content of assets comes from another server, to
 * which the first one sends. It also has `files`, by their paths. Whoever starts it disposes it.
 */
export class ReleaseServer {
  /** The one that was added last is the newest. */
  readonly releases: TestRelease[] = [];
  readonly files = new Map<string, string>();
  /** What was asked for on either server, and as whom. */
  readonly requests: { path: string; authorization: string | undefined }[] = [];
  /** Answers everything with this error. */
  failure: { status: number; message: string } | undefined;

  /** Sends a byte of each asset, and then nothing more. */
  isStuck = false;

  private constructor(
    private readonly server: Server,
    private readonly contentServer: Server,
  ) {
    server.on('request', (request, response) => this.#answer(request, response));
    contentServer.on('request', (request, response) => this.#answer(request, response));
  }

  static async start(): Promise<ReleaseServer> {
    const servers = [createServer(), createServer()] as const;
    await Promise.all(servers.map(server => once(server.listen(0, '127.0.0.1'), 'listening')));
    return new ReleaseServer(...servers);
  }

  get address(): string {
    return addressOf(this.server);
  }

  /** Adds a release with the program and its checksum. */
  addProgram(
    repository: string,
    tag: string,
    name: string,
    content: string,
    checksumSuffix = '.sha256',
  ): void {
    const assets = { [name + checksumSuffix]: checksumFile(name, content), [name]: content };
    this.releases.push({ repository, tag, assets });
  }

  /** Ends all connections, as when the network is gone. */
  async dispose(): Promise<void> {
    for (const server of [this.server, this.contentServer]) {
      if (!server.listening) continue;
      server.close();
      server.closeAllConnections();
      await once(server, 'close');
    }
  }

  #answer(request: IncomingMessage, response: ServerResponse): void {
    const url = new URL(request.url ?? '/', this.address);
    this.requests.push({ path: url.pathname, authorization: request.headers.authorization });
    const asset = /\/assets\/(\d+)$/.exec(url.pathname);
    const wantsContent = request.headers.accept === 'application/octet-stream';
    if (this.failure) {
      sendJson(response, this.failure.status, { message: this.failure.message });
    } else if (asset && wantsContent && request.socket.localPort !== portOf(this.contentServer)) {
      response.writeHead(302, { location: addressOf(this.contentServer) + request.url }).end();
    } else {
      const content = asset ? this.#contentOf(Number(asset[1])) : this.files.get(url.pathname);
      const found = this.#list(url) ?? this.#findRelease(url);
      if (content !== undefined && this.isStuck) response.write(content.slice(0, 1));
      else if (content !== undefined) response.end(content);
      else if (found) sendJson(response, 200, found);
      else sendJson(response, 404, { message: 'Not Found' });
    }
  }

  /** A page of a list. */
  #list({ pathname, searchParams }: URL): unknown[] | undefined {
    const [, repository, release] =
      /^\/repos\/([^/]+\/[^/]+)\/releases(?:\/(\d+)\/assets)?$/.exec(pathname) ?? [];
    if (!repository) return undefined;
    const list = release ? this.#listAssets(Number(release)) : this.#listReleases(repository);
    const size = Number(searchParams.get('per_page') ?? 30);
    const end = size * Number(searchParams.get('page') ?? 1);
    return list.slice(end - size, end);
  }

  #findRelease({ pathname }: URL): unknown {
    const [, repository, tag] = /^\/repos\/([^/]+\/[^/]+)\/releases\/tags\/(.+)$/.exec(pathname) ?? [];
    const id = this.releases.findIndex(release => release.repository === repository && release.tag === tag);
    return id < 0 ? undefined : { id, tag_name: tag, assets: this.#listAssets(id) };
  }

  #listReleases(wanted: string): unknown[] {
    return this.releases
      .map(({ repository, tag, name = tag, prerelease = false }, id) => ({
        repository,
        entry: { id, name, tag_name: tag, prerelease },
      }))
      .filter(({ repository }) => repository === wanted)
      .map(({ entry }) => entry)
      .reverse();
  }

  #listAssets(release: number): { id: number; name: string }[] {
    return Object.keys(this.releases[release]?.assets ?? {}).map((name, index) => ({
      id: release * ASSETS_OF_RELEASE + index,
      name,
    }));
  }

  #contentOf(asset: number): string | undefined {
    const release = this.releases[Math.floor(asset / ASSETS_OF_RELEASE)];
    return Object.values(release?.assets ?? {})[asset % ASSETS_OF_RELEASE];
  }
}

const ASSETS_OF_RELEASE = 1000;

function sendJson(response: ServerResponse, status: number, body: unknown): void {
  response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
}

function portOf(server: Server): number {
  return (server.address() as AddressInfo).port;
}

function addressOf(server: Server): string {
  return `http://127.0.0.1:${portOf(server)}`;
}
