import { CONTROL, ESCAPE } from './controls.ts';

const HOME = `${ESCAPE}\\[[01;]*H`;
const CONTROLS = new RegExp(`${HOME}${ESCAPE}\\[0?J|${CONTROL}`, 'gu');
/** What can go on in the next piece. */
const UNFINISHED = new RegExp(`(?:${HOME})?(?:${ESCAPE}(?:\\[[0-?]*[ -/]*|[\\]PX^_]\\P{Cc}*|[ -/]*))?$`, 'u');
/** Takes everything off the screen, or changes to another one. */
const CLEARS = /^.(?:c|\[3J|\[.*H.*J|\[\?.*(?:47|1049).*[hl])$/;
/** Moves the cursor, changes what stands there, or sets colours or links. */
const WRITES = /^(?:[\b\t\n\r]|.[78]|.\[[\d;:]*[@-MPSTXZ`a-fmsu]|.\]8;.*[\\\p{Cc}])$/u;

/** Also undoes what a program has set in the terminal, but for the hidden cursor. */
const NEW_SCREEN = '\x1b[!p\x1b[?25l\x1b[H\x1b[2J';

/**
 * Makes a single log one that can be read from its start to its end: what a program clears off the screen scrolls out of it, what
 * it would show on a screen of its own comes below. Nothing else that it sets in the terminal, or that is no text at all, can hide
 * or garble what follows.
 */
export class KeptScreens {
  #rest = '';

  add(text: string): string {
    const all = this.#rest + text;
    const end = all.search(UNFINISHED);
    this.#rest = all.slice(end);
    return all.slice(0, end).replace(CONTROLS, control => {
      if (CLEARS.test(control)) return NEW_SCREEN;
      return WRITES.test(control) ? control : '';
    });
  }

  /** What is left is no text. */
  finish(): string {
    return '';
  }
}
