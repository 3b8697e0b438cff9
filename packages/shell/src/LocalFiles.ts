import { readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { lookup } from 'mrmime';

/**
 * Gives the folder of the window's page an address of its own: a page with a file address could read every file. Nothing
 * listens there: the shell asks the main process for each file.
 */
export class LocalFiles {
  readonly origin: string;
  #folder = '';

  /** Given the scheme and the host of the address, as in `https://example.com`. */
  constructor(origin: string) {
    this.origin = origin;
  }

  /** The address under which the window's page, and all that lies beside and below it, is served. */
  publishPage(path: string): string {
    this.#folder = dirname(path);
    return `${this.origin}/${encodeURIComponent(basename(path))}`;
  }

  isPage(url: string): boolean {
    const address = URL.parse(url);
    // The `origin` of an address is only told for the schemes of the web.
    return address !== null && `${address.protocol}//${address.host}` === this.origin;
  }

  /** The file's content, or undefined when there is none. */
  async read(url: string): Promise<{ type: string; content: Buffer<ArrayBuffer> } | undefined> {
    if (!this.isPage(url)) return undefined;
    try {
      // An address has no way up from its root, but a decoded one has.
      const path = join('/', decodeURIComponent(new URL(url).pathname));
      return {
        type: lookup(path) ?? 'application/octet-stream',
        content: await readFile(join(this.#folder, path)),
      };
    } catch {
      return undefined;
    }
  }
}
