import type { Terminal } from '@xterm/xterm';

const SCROLLS = new Map<string, (terminal: Terminal) => void>([
  ['ArrowUp', terminal => terminal.scrollLines(-1)],
  ['ArrowDown', terminal => terminal.scrollLines(1)],
  ['PageUp', terminal => terminal.scrollPages(-1)],
  ['PageDown', terminal => terminal.scrollPages(1)],
  ['Home', terminal => terminal.scrollToTop()],
  ['End', terminal => terminal.scrollToBottom()],
]);

/** Makes a terminal in which nothing can be typed one stop of the keyboard, which scrolls it like any text. */
export function scrollByKeys(terminal: Terminal, frame: HTMLElement): void {
  // Its own field has no look of its own when it has the focus.
  if (terminal.textarea) terminal.textarea.tabIndex = -1;
  frame.tabIndex = 0;
  frame.addEventListener('keydown', event => {
    const scroll = SCROLLS.get(event.key);
    if (!scroll || event.ctrlKey || event.altKey || event.metaKey) return;
    event.preventDefault();
    scroll(terminal);
  });
}
