import { EventEmitter } from 'node:events';
import type { Theme } from '../Theme.ts';

/** The colour scheme of the pages: the system's, as the browser sees it, or the application's choice. */
export class BrowserTheme extends EventEmitter<{ updated: [] }> implements Theme {
  readonly #onDidChangeSource: () => void;
  #source: Theme['themeSource'] = 'system';
  #isDark = false;

  constructor(onDidChangeSource: () => void) {
    super();
    this.#onDidChangeSource = onDidChangeSource;
  }

  get shouldUseDarkColors(): boolean {
    return this.#isDark;
  }

  get themeSource(): Theme['themeSource'] {
    return this.#source;
  }

  set themeSource(source: Theme['themeSource']) {
    if (source === this.#source) return;
    this.#source = source;
    if (source !== 'system') this.#update(source === 'dark');
    this.#onDidChangeSource();
  }

  /** The system's preference; it counts while the application has none of its own. */
  setSystemDark(isDark: boolean): void {
    if (this.#source === 'system') this.#update(isDark);
  }

  #update(isDark: boolean): void {
    if (isDark === this.#isDark) return;
    this.#isDark = isDark;
    this.emit('updated');
  }
}
