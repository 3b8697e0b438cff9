const WORD = /(?:[^\s"'\\]|\\.|'[^']*'|"(?:[^"\\]|\\.)*"|["'\\])+/gs;
const PART = /\\(.)|'([^']*)'|"((?:[^"\\]|\\.)*)"/gs;

/**
 * Splits a command line as a shell does, of which only quotes and backslashes count: pages write their arguments for one. On
 * Windows a backslash separates folders.
 */
export function splitWords(line: string, isWindows: boolean): string[] {
  const text = isWindows ? line.replaceAll('\\', '\\\\') : line;
  return Array.from(text.matchAll(WORD), ([word]) =>
    word.replaceAll(
      PART,
      (_part, escaped?: string, plain?: string, quoted = '') =>
        escaped ?? plain ?? quoted.replaceAll(/\\(["\\$`])/g, '$1'),
    ),
  );
}
