import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { lookup } from 'mrmime';

/** With a certificate that nobody has, no other program can speak for this address. */
const PAGE_ORIGIN = 'https://application.localhost';
const VIEW_SUFFIX = '.files.localhost';

/**
 * Gives the folders of the window's page and of embedded pages web addresses of their own: pages with file addresses would
 * share an origin, and could read every file. Nothing listens at the addresses: the browser asks the main process for each
 * file.
 */
export class LocalFiles {
  static readonly patterns = [`${PAGE_ORIGIN}/*`, `http://*${VIEW_SUFFIX}/*`];
  readonly #folders = new Map<string, string>();

  /** The address under which the window's page, and all that lies beside and below it, is served. */
  publishPage(path: string): string {
    return this.#publish(PAGE_ORIGIN, path);
  }

  /** The same for the page of an embedded view. */
  publishView(fileUrl: string): string {
    const { search, hash } = new URL(fileUrl);
    const path = fileURLToPath(fileUrl);
    const host = createHash('sha256').update(dirname(path)).digest('hex').slice(0, 16) + VIEW_SUFFIX;
    return this.#publish(`http://${host}`, path) + search + hash;
  }

  isPage(url: string): boolean {
    return URL.parse(url)?.origin === PAGE_ORIGIN;
  }

  serves(url: string): boolean {
    return this.#folders.has(new URL(url).origin);
  }

  /** The file's content, or undefined when there is none. */
  async read(url: string): Promise<{ type: string; content: Buffer } | undefined> {
    const { origin, pathname } = new URL(url);
    const folder = this.#folders.get(origin);
    if (!folder) return undefined;
    try {
      // An address has no way up from its root, but a decoded one has.
      const path = join('/', decodeURIComponent(pathname));
      return {
        type: lookup(path) ?? 'application/octet-stream',
        content: await readFile(join(folder, path)),
      };
    } catch {
      return undefined;
    }
  }

  #publish(origin: string, path: string): string {
    this.#folders.set(origin, dirname(path));
    return `${origin}/${encodeURIComponent(basename(path))}`;
  }
}
