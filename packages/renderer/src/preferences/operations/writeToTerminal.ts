const ERASE_REST_OF_LINE = '\x1b[K';

/** How each level of a log looks. */
export const logColors = { log: '\x1b[37m', warn: '\x1b[33m', error: '\x1b[1;31m' } as const;

/**
 * Writes what an operation has logged. A text without a line feed tells of progress: the next text takes its line.
 * @param prefix a colour
 */
export function writeToTerminal(terminal: { write(text: string): void }, data: unknown, prefix = ''): void {
  if (Array.isArray(data)) {
    for (const value of data) writeToTerminal(terminal, value, prefix);
  } else if (data instanceof Error) {
    writeToTerminal(terminal, `${data.message}\n`, prefix);
  } else if (typeof data === 'string') {
    const end = data.includes('\n') ? '\r\n' : '\r';
    for (const line of data.replace(/\r?\n$/, '').split(/\r?\n/))
      terminal.write(`${prefix}${line}${ERASE_REST_OF_LINE}${end}`);
  }
}
