import { colorize, logPrefixColours } from '../text/colorize.ts';
import type { LogSource } from './LogSource.ts';
import { PrefixedLines } from './PrefixedLines.ts';

/**
 * Opens logs and writes what comes from them, each line with its log's name before it. The names are filled up to the same
 * width, and keep the colours that they once got.
 * @param onEnd a log has no more to tell
 * @returns ends the logs; nothing is written afterwards
 */
export function openLogs(
  sources: readonly LogSource[],
  colors: Map<string, string>,
  write: (text: string) => void,
  onEnd: (name: string | undefined) => void,
): () => void {
  const width = Math.max(...sources.map(({ name = '' }) => name.length));
  let isEnded = false;

  const ends = sources.map(({ name, open }, index) => {
    let lines: PrefixedLines | undefined;
    if (name !== undefined) {
      const color = colors.get(name) ?? logPrefixColours[index % logPrefixColours.length] ?? '';
      colors.set(name, color);
      lines = new PrefixedLines(`${colorize(name, color)} ${' '.repeat(width - name.length)} | `);
    }
    return open((event, text) => {
      if (isEnded) return;
      const shown = event === 'end' ? lines?.finish() : (lines?.add(text) ?? text);
      if (shown) write(shown);
      if (event === 'end') onEnd(name);
    });
  });
  return () => {
    isEnded = true;
    for (const end of ends) end();
  };
}
