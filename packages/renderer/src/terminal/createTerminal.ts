import { limitSteps, TerminalSettings } from '@velkor-desktop/core-api/terminal';
import { Unicode11Addon } from '@xterm/addon-unicode11';
import { WebLinksAddon } from '@xterm/addon-web-links';
import { type ITerminalOptions, Terminal } from '@xterm/xterm';
import { get } from 'svelte/store';
import { openInBrowser } from '../navigation/openInBrowser.ts';
import { monospaceFont } from '../theme/monospaceFont.ts';
import { terminalTheme } from './terminalTheme.ts';

/** A terminal in the size that the user has set, and in the page's colours. */
export async function createTerminal(options: ITerminalOptions): Promise<Terminal> {
  const [fontSize, lineHeight, scrollback] = await Promise.all([
    readSetting(TerminalSettings.FontSize, 10),
    readSetting(TerminalSettings.LineHeight, 1),
    readSetting(TerminalSettings.Scrollback, 1000),
  ]);
  const terminal = new Terminal({
    fontFamily: monospaceFont,
    fontSize,
    lineHeight,
    scrollback,
    theme: get(terminalTheme),
    // Programs choose their colours for a dark background.
    minimumContrastRatio: 4.5,
    // Those that a program names; the addon finds those that stand in the text.
    linkHandler: { activate: openLink },
    // For the widths of characters.
    allowProposedApi: true,
    ...options,
  });
  limitSteps(terminal);
  terminal.loadAddon(new WebLinksAddon(openLink));
  // Without these widths, an emoji would have one column, and the next character would cover it.
  terminal.loadAddon(new Unicode11Addon());
  terminal.unicode.activeVersion = '11';
  // Where nothing can be typed, the keys are the page's: for scrolling, copying, finding and closing.
  if (options.disableStdin) terminal.attachCustomKeyEventHandler(() => false);
  return terminal;
}

function openLink(_event: MouseEvent, address: string): void {
  openInBrowser(address);
}

async function readSetting(key: string, otherwise: number): Promise<number> {
  const value = await window.getConfigurationValue(`${TerminalSettings.SectionName}.${key}`);
  return typeof value === 'number' ? value : otherwise;
}
