import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { lookup } from 'mrmime';

const SUFFIX = '.files.localhost';

/**
 * Gives the folder of an embedded page a web address of its own. Under its file address it would share the origin of the
 * window's page, and reach into it. Nothing listens at the address: the browser asks the main process for each file.
 */
export class LocalFiles {
  static readonly pattern = `http://*${SUFFIX}/*`;
  readonly #folders = new Map<string, string>();

  /** The address under which a page's file, and all that lies beside and below it, is served. */
  publish(fileUrl: string): string {
    const { search, hash } = new URL(fileUrl);
    const path = fileURLToPath(fileUrl);
    const folder = dirname(path);
    const host = createHash('sha256').update(folder).digest('hex').slice(0, 16) + SUFFIX;
    this.#folders.set(host, folder);
    return `http://${host}/${encodeURIComponent(path.slice(folder.length).replace(/^[\\/]/, ''))}${search}${hash}`;
  }

  serves(url: string): boolean {
    return this.#folders.has(new URL(url).hostname);
  }

  /** The file's content, or undefined when there is none. */
  async read(url: string): Promise<{ type: string; content: Buffer } | undefined> {
    const { hostname, pathname } = new URL(url);
    const folder = this.#folders.get(hostname);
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
}
