import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import { replaceFile } from '@velkor-desktop/system/replaceFile';
import { Mutex } from 'async-mutex';

/** What the extension remembers of installations and updates from one start to the next. */
export interface VelkorInfo {
  lastUpdateCheck: number;
  /** The engine that was installed last, or updated to. */
  velkorVersion?: string;
  /** The update that the user doesn't want to hear of. */
  ignoreVersionUpdate?: string;
}

/** Keeps the record in the extension's storage folder. Whoever reads it finds every change that was made before. */
export class VelkorInfoFile {
  readonly #mutex = new Mutex();
  readonly #path: string;

  constructor(storageFolder: string) {
    this.#path = join(storageFolder, 'velkor-ext.json');
  }

  getLastRunInfo(): Promise<VelkorInfo> {
    return this.#mutex.runExclusive(() => this.#read());
  }

  /** Never fails: what it is about has been done. */
  writeInfo(change: Partial<VelkorInfo>): Promise<void> {
    return this.#mutex.runExclusive(async () => {
      const before = await this.#read();
      const text = JSON.stringify({ ...before, ...change });
      if (text === JSON.stringify(before)) return;
      try {
        await mkdir(dirname(this.#path), { recursive: true });
        await replaceFile(this.#path, text);
      } catch (error: unknown) {
        console.error('Error noting the last installation', error);
      }
    });
  }

  async #read(): Promise<VelkorInfo> {
    const none = { lastUpdateCheck: 0 };
    try {
      const text = await readFileIfThere(this.#path);
      if (text === undefined) return none;
      const info: unknown = JSON.parse(text);
      if (typeof info !== 'object' || info === null) throw new Error(`${this.#path} holds no object`);
      return { ...none, ...info };
    } catch (error: unknown) {
      console.error('Error reading the last installation', error);
      return none;
    }
  }
}
