import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { TerminalSettings } from '@velkor-desktop/core-api/terminal';

/** More lines than this are in no window. */
export const MOST_ROWS = 500;

/** Reads, whenever it is called, how many lines that have scrolled out of sight a terminal keeps. */
export function getScrollback(configurationRegistry: IConfigurationRegistry): () => number {
  return () => {
    const terminal = configurationRegistry.getConfiguration(TerminalSettings.SectionName);
    return terminal.get<number>(TerminalSettings.Scrollback) ?? 1000;
  };
}
