import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import type { Host } from '../host/Host.ts';

/** A random id that stands for the user, kept in a file in the home folder. */
export class TelemetryIdentity {
  readonly #path: string;
  #userId: Promise<string> | undefined;

  constructor({ homeFolder }: Pick<Host, 'homeFolder'>) {
    this.#path = join(homeFolder, '.marbeck', 'anonymousId');
  }

  /** The same for every caller, also for those that ask before there is one. */
  getUserId(): Promise<string> {
    this.#userId ??= this.#readOrCreate().catch((error: unknown) => {
      this.#userId = undefined;
      throw error;
    });
    return this.#userId;
  }

  async #readOrCreate(): Promise<string> {
    const stored = await readFileIfThere(this.#path);
    if (stored) return stored;
    const userId = randomUUID();
    await mkdir(dirname(this.#path), { recursive: true });
    await writeFile(this.#path, userId);
    return userId;
  }
}
