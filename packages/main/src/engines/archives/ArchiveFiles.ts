import type { Readable } from 'node:stream';
import { writeArchive } from './writeArchive.ts';

/** The files into which archives of engines are being written. */
export class ArchiveFiles {
  readonly #quit = new AbortController();
  readonly #unfinished = new Set<Promise<void>>();

  async write(archive: Readable, path: string, signal?: AbortSignal): Promise<void> {
    const quit = this.#quit.signal;
    const writing = writeArchive(archive, path, signal ? AbortSignal.any([signal, quit]) : quit);
    this.#unfinished.add(writing);
    try {
      await writing;
    } finally {
      this.#unfinished.delete(writing);
    }
  }

  /** Removes what can't be finished any more. */
  async asyncDispose(): Promise<void> {
    this.#quit.abort();
    await Promise.allSettled(this.#unfinished);
  }
}
