import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { join } from 'node:path';
import { injectable } from 'inversify';
import send from 'send';
import { errorCode } from '../errors/errorCode.ts';
import { isInside } from '../files/isInside.ts';
import { getFreePort } from '../ports/freePorts.ts';
import { listenOnLocalhost } from '../ports/listenOnLocalhost.ts';

const FIRST_PORT = 44_000;
const UUID = /^[0-9a-f]{8}-([0-9a-f]{4}-){3}[0-9a-f]{12}$/;
const NOT_FOUND = { status: 404, text: 'not found' };

interface ShortAnswer {
  status: number;
  text: string;
}

/**
 * Gives the pages of extensions the files of one folder each. The folder's UUID starts the host name of the page, so that
 * every page has an origin of its own.
 */
@injectable()
export class WebviewHttpServer {
  readonly #folders = new Map<string, string>();
  #servers: readonly Server[] = [];
  #port = 0;

  /** 0 until the server has started. */
  get port(): number {
    return this.#port;
  }

  async start(): Promise<void> {
    let port = await getFreePort(FIRST_PORT);
    while (!(await this.#listen(port))) port = await getFreePort(port + 1);
    this.#port = port;
    console.log('Starting http server to handle webviews on port', port);
  }

  /** Answers whether no other program has the port: whoever had one of its addresses could answer in the place of an extension. */
  async #listen(port: number): Promise<boolean> {
    try {
      this.#servers = await listenOnLocalhost(port, () =>
        createServer((request, response) => this.#answer(request, response)),
      );
      return true;
    } catch (error: unknown) {
      if (errorCode(error) !== 'EADDRINUSE') throw error;
      return false;
    }
  }

  publish(uuid: string, folder: string): void {
    this.#folders.set(uuid, folder);
  }

  withdraw(uuid: string): void {
    this.#folders.delete(uuid);
  }

  async stop(): Promise<void> {
    const listening = this.#servers.filter(server => server.listening);
    await Promise.all(
      listening.map(async server => {
        const closed = once(server, 'close');
        server.close();
        server.closeAllConnections();
        await closed;
      }),
    );
  }

  #answer(request: IncomingMessage, response: ServerResponse): void {
    const reply = ({ status, text }: ShortAnswer): void => {
      response.writeHead(status, { 'Content-Type': 'text/html; charset=utf-8' }).end(text);
    };
    const found = this.#find(request);
    if ('text' in found) {
      reply(found);
      return;
    }
    send(request, found.path, { root: found.folder, dotfiles: 'allow', index: false })
      .on('error', () => reply(NOT_FOUND))
      .on('directory', () => reply(NOT_FOUND))
      .pipe(response);
  }

  #find({ headers, method, url = '' }: IncomingMessage): ShortAnswer | { folder: string; path: string } {
    // Only a page says where it comes from.
    if (!headers.referer) return { status: 500, text: 'invalid request' };
    if (method !== 'GET' && method !== 'HEAD') return NOT_FOUND;
    const path = url.replace(/\?.*$/, '');
    // The bridge of the page fills it.
    if (path === '/') return { status: 200, text: '<html></html>' };
    const uuid = headers.host?.replace(/\..*$/, '');
    if (!uuid) return { status: 500, text: 'invalid request: uuid' };
    if (!UUID.test(uuid)) return NOT_FOUND;
    const folder = this.#folders.get(uuid);
    if (!folder) return { status: 500, text: 'missing parameter' };
    const file = decode(path);
    return file && isInside(folder, join(folder, file)) ? { folder, path } : NOT_FOUND;
  }
}

function decode(path: string): string | undefined {
  try {
    return decodeURIComponent(path);
  } catch {
    console.debug(`webview: unable to decode request path ${path}`);
    return undefined;
  }
}
