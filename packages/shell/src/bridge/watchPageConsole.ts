import type { ConsoleLevel } from './BridgeHost.ts';

/**
 * Tells the listener of each console line, after it has been printed. Runs in the page's own script context, from its text:
 * it uses nothing from outside.
 */
export function watchPageConsole(listener: (level: ConsoleLevel, texts: string[]) => void): void {
  const toText = (value: unknown) => {
    try {
      return String(value);
    } catch {
      return Object.prototype.toString.call(value);
    }
  };
  const levels: ConsoleLevel[] = ['log', 'warn', 'trace', 'debug', 'error'];
  for (const level of levels) {
    const print = console[level];
    console[level] = (...values: unknown[]) => {
      print.apply(console, values);
      listener(level, values.map(toText));
    };
  }
}
