import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Theme } from '../Theme.ts';
import type { Rectangle } from '../Window.ts';

interface Look {
  /** Where the window was. */
  bounds?: Rectangle;
  themeSource: Theme['themeSource'];
  isSystemDark: boolean;
}

/**
 * How the window looked when the application ended. The next start opens it so: the application's own settings are read
 * only when the window is there already.
 */
export class LastLook {
  readonly look: Look = { themeSource: 'system', isSystemDark: false };
  readonly #file: string;

  constructor(file: string) {
    this.#file = file;
    try {
      Object.assign(this.look, JSON.parse(readFileSync(file, 'utf-8')));
    } catch {
      // There is none at the first start; a damaged one is written anew.
    }
  }

  save(look: Look): void {
    mkdirSync(dirname(this.#file), { recursive: true });
    writeFileSync(this.#file, JSON.stringify(look));
  }
}
