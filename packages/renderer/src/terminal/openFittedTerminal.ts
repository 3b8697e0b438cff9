import { FitAddon } from '@xterm/addon-fit';
import type { Terminal } from '@xterm/xterm';

/**
 * Opens the terminal in an element and keeps it fitted to that, also when something else than the window changes its
 * size, such as the navigation bar.
 * @returns ends the fitting
 */
export function openFittedTerminal(terminal: Terminal, element: HTMLElement): () => void {
  const fitAddon = new FitAddon();
  terminal.loadAddon(fitAddon);
  terminal.open(element);

  const fit = (): void => {
    // Fitted to a hidden element, a terminal would break its lines after the second character.
    if (element.clientWidth > 0 && element.clientHeight > 0) fitAddon.fit();
  };
  fit();
  window.addEventListener('resize', fit);
  const observer = new ResizeObserver(fit);
  observer.observe(element);
  return () => {
    window.removeEventListener('resize', fit);
    observer.disconnect();
  };
}
