import type { Terminal } from '@xterm/xterm';

/** As in other terminals. The browser would open its developer tools. */
export function copyByKeys(terminal: Terminal, frame: HTMLElement): void {
  frame.addEventListener('keydown', event => {
    if (!event.ctrlKey || !event.shiftKey || event.code !== 'KeyC') return;
    event.preventDefault();
    const text = terminal.getSelection();
    if (text === '') return;
    window
      .clipboardWriteText(text)
      .catch((error: unknown) => console.error('Error copying from a terminal', error));
  });
}
