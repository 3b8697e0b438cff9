import { colorize, logPrefixColours } from '../text/colorize.ts';
import { CONTROL } from './controls.ts';
import { KeptScreens } from './KeptScreens.ts';
import type { LogSource } from './LogSource.ts';
import { PrefixedLines } from './PrefixedLines.ts';
import { type PastLine, sharePast } from './sharePast.ts';

interface LogTarget {
  /** Of all that it keeps, also out of sight. */
  readonly size: { rows: number; columns: number };
  write(text: string): void;
}

/** A log that hasn't told its past by then doesn't keep the others waiting. */
const PATIENCE = 3000;
const SEPARATOR = ' | ';
const CONTROLS = new RegExp(CONTROL, 'gu');
const TIMED_LINE = /^(\d{4}-\d\d-\d\dT\S+) ([^\n]*)/gm;

/**
 * Opens logs and writes what comes from them, each line with its log's name before it. The names are filled up to the same
 * width, and keep the colours that they once got. What several logs have told before is shown in the order of time.
 * @returns ends the logs; nothing is written afterwards
 */
export function openLogs(
  sources: readonly LogSource[],
  colors: Map<string, string>,
  target: LogTarget,
): () => void {
  const width = Math.max(...sources.map(({ name = '' }) => name.length));
  let isEnded = false;
  let ends: (() => void)[] = [];

  const logs = sources.map((source, index) => {
    const { name } = source;
    if (name === undefined) return { source, lines: new KeptScreens() };
    const color = colors.get(name) ?? logPrefixColours[index % logPrefixColours.length] ?? '';
    colors.set(name, color);
    const prefix = `${colorize(name, color)} ${' '.repeat(width - name.length)}${SEPARATOR}`;
    return { source, lines: new PrefixedLines(prefix) };
  });

  const follow = (pasts: readonly PastLine[][]): void => {
    ends = logs.map(({ source, lines }, index) =>
      source.open((event, text) => {
        if (isEnded) return;
        const shown = event === 'end' ? lines.finish() : lines.add(text);
        if (shown) target.write(shown);
      }, pasts[index]?.at(-1)?.time),
    );
  };

  const showPast = async (): Promise<void> => {
    const texts = await Promise.all(sources.map(readPast));
    if (isEnded) return;
    const { rows, columns } = target.size;
    const pasts = texts.map((past, index) =>
      [...past.matchAll(TIMED_LINE)].map(([, time = '', line = '']) => {
        const text = logs[index]?.lines.add(`${line}\n`) ?? '';
        return { time, text, rows: Math.ceil(text.replace(CONTROLS, '').length / columns) };
      }),
    );
    const minor = pasts.filter((_past, index) => sources[index]?.isMinor);
    const major = pasts.filter(past => !minor.includes(past));
    const shown = sharePast(major, minor, rows).map(({ text }) => text);
    if (shown.length > 0) target.write(shown.join(''));
    follow(pasts);
  };

  if (sources.length > 1) void showPast();
  else follow([]);
  return () => {
    isEnded = true;
    for (const end of ends) end();
  };
}

/** Nothing where it can't be told: the log is then opened as a whole, or says itself what is wrong. */
async function readPast(source: LogSource): Promise<string> {
  const isLate = new Promise<string>(resolve => setTimeout(resolve, PATIENCE, ''));
  try {
    return await Promise.race([source.readPast?.() ?? '', isLate]);
  } catch {
    return '';
  }
}
