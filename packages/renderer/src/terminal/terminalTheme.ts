import type { ColorInfo } from '@velkor-desktop/core-api/color';
import type { ITheme } from '@xterm/xterm';
import { derived } from 'svelte/store';
import { colorsInfos } from '../theme/colors.ts';

const PREFIX = 'terminal-';
const PALETTE_PREFIX = 'ansi';

/** The colours of every terminal of the page. */
export const terminalTheme = derived(colorsInfos, toTerminalTheme);

/** The theme's terminal colours are called as the terminal calls them, but for "ansiRed", which is its "red". */
function toTerminalTheme(colors: readonly ColorInfo[]): ITheme {
  return Object.fromEntries(
    colors
      .filter(({ id }) => id.startsWith(PREFIX))
      .map(({ id, value }) => [toTerminalName(id.slice(PREFIX.length)), value]),
  );
}

function toTerminalName(name: string): string {
  if (!name.startsWith(PALETTE_PREFIX)) return name;
  const color = name.slice(PALETTE_PREFIX.length);
  return color.charAt(0).toLowerCase() + color.slice(1);
}
