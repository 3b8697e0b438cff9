import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Why the application had to end while there was nothing left that could tell the user. */
export class LastWords {
  readonly #file: string;

  constructor(dataFolder: string) {
    this.#file = join(dataFolder, 'last-words.txt');
  }

  write(reason: string): void {
    // A browser that can't start adds all that it has printed.
    const [firstLine = ''] = reason.split('\n');
    try {
      // It may be the first start.
      mkdirSync(dirname(this.#file), { recursive: true });
      writeFileSync(this.#file, firstLine);
    } catch (error: unknown) {
      console.error('The next start will not say why this one ended', error);
    }
  }

  /** For the next start, and only for that. */
  take(): string | undefined {
    try {
      const reason = readFileSync(this.#file, 'utf-8');
      rmSync(this.#file);
      return reason;
    } catch {
      // There are none.
      return undefined;
    }
  }
}
