import { FitAddon } from '@xterm/addon-fit';
import type { Terminal } from '@xterm/xterm';

/**
 * Opens the terminal in an element and fits it to that, now and on every resize event of the window.
 * @param onFit is called after each such event
 * @returns ends the fitting
 */
export function openFittedTerminal(
  terminal: Terminal,
  element: HTMLElement,
  onFit: () => void = () => {},
): () => void {
  const fitAddon = new FitAddon();
  terminal.loadAddon(fitAddon);
  terminal.open(element);

  const fit = (): void => {
    // Fitted to a hidden element, a terminal would break its lines after the second character.
    if (element.clientWidth === 0 || element.clientHeight === 0) return;
    fitAddon.fit();
    onFit();
  };
  fit();
  window.addEventListener('resize', fit);
  return () => window.removeEventListener('resize', fit);
}
