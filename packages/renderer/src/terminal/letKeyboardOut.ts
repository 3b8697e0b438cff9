import type { Terminal } from '@xterm/xterm';

/** A terminal has no code for this chord, so programs can't have a use for it. */
const LEAVING_CHORD = 'Ctrl+Shift+Tab';

/**
 * Programs get every key, Tab as well, so another one leads out of the terminal: onto its frame, from where Tab goes on to what
 * follows.
 */
export function letKeyboardOut(terminal: Terminal, frame: HTMLElement): void {
  const { textarea } = terminal;
  if (!textarea) return;
  textarea.setAttribute('aria-description', `${LEAVING_CHORD} leaves the terminal.`);
  terminal.attachCustomKeyEventHandler(event => {
    const isLeaving = event.key === 'Tab' && event.ctrlKey && event.shiftKey;
    if (isLeaving && event.type === 'keydown') {
      event.preventDefault();
      textarea.tabIndex = -1;
      frame.focus();
    }
    return !isLeaving;
  });
  frame.addEventListener('blur', () => {
    textarea.tabIndex = 0;
  });
}
