const WORD = /(?:[^\s"'\\]|\\.|'[^']*'|"(?:[^"\\]|\\.)*"|["'\\])+/gs;
const PART = /\\(.)|'([^']*)'|"((?:[^"\\]|\\.)*)"/gs;

/**
 * Splits a command line as a shell does, of which only quotes and backslashes count: pages write their arguments for one. On
 * Windows a backslash separates folders.
 */
export function splitWords(line: string, isWindows: boolean): string[] {
  return Array.from(toShellText(line, isWindows).matchAll(WORD), ([word]) =>
    word.replaceAll(
      PART,
      (_part, escaped?: string, plain?: string, quoted = '') =>
        escaped ?? plain ?? quoted.replaceAll(/\\(["\\$`])/g, '$1'),
    ),
  );
}

/** The first sign outside of quotes with which a shell would do more than to run one program. */
export function findOperator(line: string, isWindows: boolean): string | undefined {
  return /[|&;<>]/.exec(toShellText(line, isWindows).replaceAll(PART, ''))?.[0];
}

function toShellText(line: string, isWindows: boolean): string {
  return isWindows ? line.replaceAll('\\', '\\\\') : line;
}
