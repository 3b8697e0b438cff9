import { EventEmitter } from 'node:events';
import type { Theme } from '../Theme.ts';

/** The colour scheme of the pages: the system's, as the browser sees it, or the application's choice. */
export class BrowserTheme extends EventEmitter<{ updated: [] }> implements Theme {
  /**
   * The scheme in which the browser itself has to start, where that isn't the system's. It then sees the system's no more,
   * and what was known of it counts.
   */
  readonly forcedScheme: 'light' | 'dark' | undefined;
  readonly #onDidChangeSource: () => void;
  #source: Theme['themeSource'];
  #isSystemDark: boolean;
  #isDark: boolean;

  /** Given what was so when the application last ended. */
  constructor(source: Theme['themeSource'], isSystemDark: boolean, onDidChangeSource: () => void) {
    super();
    this.#source = source;
    this.#isSystemDark = isSystemDark;
    this.#isDark = source === 'system' ? isSystemDark : source === 'dark';
    this.#onDidChangeSource = onDidChangeSource;
    if (source !== 'system' && this.#isDark !== isSystemDark) this.forcedScheme = source;
  }

  get shouldUseDarkColors(): boolean {
    return this.#isDark;
  }

  get isSystemDark(): boolean {
    return this.#isSystemDark;
  }

  get themeSource(): Theme['themeSource'] {
    return this.#source;
  }

  set themeSource(source: Theme['themeSource']) {
    if (source === this.#source) return;
    this.#source = source;
    this.#update();
    this.#onDidChangeSource();
  }

  /** What the pages are told; empty where they see it by themselves. */
  get pageScheme(): 'light' | 'dark' | '' {
    if (this.#source !== 'system') return this.#source;
    if (!this.forcedScheme) return '';
    return this.#isSystemDark ? 'dark' : 'light';
  }

  /** The system's preference, as a page sees it that was told nothing. */
  setSystemDark(isDark: boolean): void {
    if (this.forcedScheme) return;
    this.#isSystemDark = isDark;
    this.#update();
  }

  #update(): void {
    const isDark = this.#source === 'system' ? this.#isSystemDark : this.#source === 'dark';
    if (isDark === this.#isDark) return;
    this.#isDark = isDark;
    this.emit('updated');
  }
}
