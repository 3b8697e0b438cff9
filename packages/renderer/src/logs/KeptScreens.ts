import { NEW_SCREEN } from '../terminal/TerminalFeed.ts';

const ESCAPE = '\x1b';
const HOME = `${ESCAPE}\\[[01;]*H`;
const MODE = /^.\[\?(?!.*(?:47|1049))/;
/** With these a program takes what stands on the screen away, or sets how a terminal behaves. */
const SEQUENCES = new RegExp(`${ESCAPE}(?:c|\\[3J|\\[\\?[\\d;]*[hl])|${HOME}${ESCAPE}\\[0?J`, 'g');
/** What can be the first part of one. */
const START = new RegExp(`(?:${HOME})?(?:${ESCAPE}(?:\\[[\\d;?]*)?)?$`);

/**
 * Makes a single log one that can be read from its start: what a program clears off the screen scrolls out of it, and what it would
 * show on a screen of its own comes below.
 */
export class KeptScreens {
  #rest = '';

  add(text: string): string {
    const all = this.#rest + text;
    const end = all.search(START);
    this.#rest = all.slice(end);
    return all.slice(0, end).replace(SEQUENCES, sequence => (MODE.test(sequence) ? '' : NEW_SCREEN));
  }

  /** What is left is no text. */
  finish(): string {
    return '';
  }
}
