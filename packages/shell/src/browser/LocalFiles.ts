import { readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { lookup } from 'mrmime';

/** With a certificate that nobody has, no other program can speak for this address. */
const ORIGIN = 'https://application.localhost';

/**
 * Gives the folder of the window's page a web address: a page with a file address could read every file. Nothing listens
 * there: the browser asks the main process for each file.
 */
export class LocalFiles {
  static readonly origin = ORIGIN;
  static readonly pattern = `${ORIGIN}/*`;
  #folder = '';

  /** The address under which the window's page, and all that lies beside and below it, is served. */
  publishPage(path: string): string {
    this.#folder = dirname(path);
    return `${ORIGIN}/${encodeURIComponent(basename(path))}`;
  }

  isPage(url: string): boolean {
    return URL.parse(url)?.origin === ORIGIN;
  }

  /** The file's content, or undefined when there is none. */
  async read(url: string): Promise<{ type: string; content: Buffer } | undefined> {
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
