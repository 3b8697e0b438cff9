import { type ChildProcess, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { type IncomingMessage, request, type ServerResponse } from 'node:http';
import https from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import tls from 'node:tls';
import { createCertificate } from './createCertificate.ts';
import { eventually } from './eventually.ts';

export interface TestBlob {
  digest: string;
  size: number;
}

/**
 * A real image registry. Its clients need tokens, as those of large public registries do: anybody gets one, but only that of
 * the user `reader` with the password `secret` opens what is below `private`. Whoever starts it disposes it.
 */
export class TokenRegistry {
  /** Host and port; to be reached through HTTPS only. */
  readonly location: string;
  /** Its own certificate, for other processes to trust. */
  readonly certPath: string;
  /** Whether the length of an answer is told before it. */
  announcesLength = true;
  /** What its clients need; a login is that of `reader`. */
  asksFor: 'token' | 'login' | 'nothing' = 'token';
  /** Sends the first byte of what images consist of, and then nothing more. */
  isStuck = false;
  readonly #folder: string;

  readonly #server: https.Server;
  readonly #process: ChildProcess;

  private constructor(folder: string, server: https.Server, process: ChildProcess) {
    this.#folder = folder;
    this.#server = server;
    this.#process = process;
    this.certPath = join(folder, 'cert.pem');
    this.location = `localhost:${(server.address() as AddressInfo).port}`;
    server.on('request', (question: IncomingMessage, response: ServerResponse) =>
      this.#answer(question, response),
    );
  }

  /** This process trusts its certificate, unless told otherwise. */
  static async start({ isTrusted = true } = {}): Promise<TokenRegistry> {
    const folder = await mkdtemp(join(tmpdir(), 'velkor-registry-'));
    const { key, cert } = await createCertificate(folder);
    if (isTrusted) tls.setDefaultCACertificates([...tls.getCACertificates('default'), cert]);

    const configuration = join(folder, 'registry.json');
    const storage = { filesystem: { rootdirectory: join(folder, 'images') } };
    const http = { net: 'unix', addr: join(folder, 'socket') };
    await writeFile(configuration, JSON.stringify({ version: '0.1', storage, http }));
    const program = ['--pdeathsig=KILL', 'docker-registry', 'serve', configuration];
    const child = spawn('setpriv', program, { stdio: 'ignore' });
    const server = https.createServer({ key, cert });
    await new Promise<void>(resolve => server.listen(0, resolve));
    const registry = new TokenRegistry(folder, server, child);
    await eventually(() => registry.#send('GET', '/v2/'));
    return registry;
  }

  async dispose(): Promise<void> {
    this.#process.kill('SIGKILL');
    this.#server.close();
    this.#server.closeAllConnections();
    await rm(this.#folder, { recursive: true, force: true });
  }

  async push(repository: string, content: Uint8Array): Promise<TestBlob> {
    const digest = `sha256:${createHash('sha256').update(content).digest('hex')}`;
    const { headers } = await this.#send('POST', `/v2/${repository}/blobs/uploads/`);
    const upload = new URL(headers.location ?? '');
    upload.searchParams.set('digest', digest);
    await this.#send('PUT', upload.pathname + upload.search, content, 'application/octet-stream');
    return { digest, size: content.length };
  }

  /** Answers with the manifest's digest and size. */
  async pushManifest(
    repository: string,
    tag: string,
    manifest: { mediaType: string; [field: string]: unknown },
  ): Promise<TestBlob> {
    const content = Buffer.from(JSON.stringify({ schemaVersion: 2, ...manifest }));
    const path = `/v2/${repository}/manifests/${tag}`;
    const { headers } = await this.#send('PUT', path, content, manifest.mediaType);
    return { digest: String(headers['docker-content-digest']), size: content.length };
  }

  /** Changes what the registry has stored, as a damaged disk or an attacker would. */
  async damage({ digest }: TestBlob, content: Uint8Array): Promise<void> {
    const [algorithm = '', hash = ''] = digest.split(':');
    const blobs = join(this.#folder, 'images/docker/registry/v2/blobs');
    await writeFile(join(blobs, algorithm, hash.slice(0, 2), hash, 'data'), content);
  }

  #answer(question: IncomingMessage, response: ServerResponse): void {
    const { url = '', headers, method } = question;
    const { authorization } = headers;
    const reader = `Basic ${Buffer.from('reader:secret').toString('base64')}`;
    const refuse = (): unknown => {
      const challenge =
        this.asksFor === 'login'
          ? 'Basic realm="tests"'
          : `Bearer realm="https://${this.location}/token",service="tests"`;
      return response.writeHead(401, { 'www-authenticate': challenge }).end();
    };
    if (url.startsWith('/token')) {
      if (authorization && authorization !== reader) return void refuse();
      return void response.end(JSON.stringify({ token: authorization ? 'reader' : 'anybody' }));
    }
    const tokens = url.startsWith('/v2/private/') ? ['Bearer reader'] : ['Bearer reader', 'Bearer anybody'];
    const allowed: (string | undefined)[] = { token: tokens, login: [reader], nothing: [undefined] }[
      this.asksFor
    ];
    if (!allowed.includes(authorization)) return void refuse();

    if (url.includes('/paged/tags/list')) return void this.#listTags(url, response);

    const forwarded = request({ socketPath: this.#socketPath, method, path: url, headers }, answer => {
      const { 'content-length': length, ...others } = answer.headers;
      response.writeHead(answer.statusCode ?? 500, this.announcesLength ? answer.headers : others);
      if (this.isStuck && url.includes('/blobs/')) {
        answer.once('data', (chunk: Buffer) => response.write(chunk.subarray(0, 1)));
      } else {
        answer.pipe(response);
      }
    });
    question.pipe(forwarded);
  }

  /** The tags 1 to 250 in pages, as those of large registries come; below `endless` there are always more, with long names. */
  #listTags(url: string, response: ServerResponse): void {
    const { pathname, searchParams } = new URL(url, 'https://registry');
    const last = Number(searchParams.get('last'));
    const [count, length] = url.includes('/endless/') ? [Number.POSITIVE_INFINITY, 1000] : [250, 0];
    const tags = Array.from({ length: Math.min(100, count - last) }, (_, index) =>
      String(last + index + 1).padStart(length, '0'),
    );
    const next = `<${pathname}?last=${tags.at(-1)}&n=100>; rel="next"`;
    response.writeHead(200, last + tags.length < count ? { link: next } : {}).end(JSON.stringify({ tags }));
  }

  get #socketPath(): string {
    return join(this.#folder, 'socket');
  }

  #send(method: string, path: string, content?: Uint8Array, type?: string): Promise<IncomingMessage> {
    return new Promise((resolve, reject) => {
      const headers = type ? { 'content-type': type } : {};
      const sent = request({ socketPath: this.#socketPath, method, path, headers }, answer => {
        answer.resume();
        if (Number(answer.statusCode) < 300) resolve(answer);
        else reject(new Error(`${method} ${path}: ${answer.statusCode}`));
      });
      sent.on('error', reject).end(content);
    });
  }
}
