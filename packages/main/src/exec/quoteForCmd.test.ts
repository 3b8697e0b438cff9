/*
 * Compares command lines with what `quoteForCmd` must make of the words, for both ways of reading
 * `%`.
 */
import { expect, test } from 'vitest';
import { quoteForCmd } from './quoteForCmd.ts';

// Backslashes are doubled only before a quote, as in `end\ \`, where the last would otherwise
// escape the closing one.
test.each([
  [['wsl', '--install', 'C:\\a'], 'wsl --install C:\\a'],
  [['C:\\Program Files\\x.exe', 'a b'], 'C:\\Program^ Files\\x.exe ^"a^ b^"'],
  [['echo', 'a&calc', '|x'], 'echo a^&calc ^|x'],
  [['echo', 'say "hi"', 'end\\ \\'], 'echo ^"say^ \\^"hi\\^"^" ^"end\\^ \\\\^"'],
  [['echo', ''], 'echo ^"^"'],
  [
    ['x.cmd', '--all', 'a&calc', 'q"&calc', 'end\\ \\'],
    'x.cmd --all ^"a^&calc^" ^"q^"^"^&calc^" ^"end\\^ \\\\^"',
  ],
  [['cmd.exe', '/s', '/c', '""C:\\a b.exe" /q"'], 'cmd.exe /s /c ^"^"C:\\a^ b.exe^"^ /q^"'],
])('%j becomes %s', (words, line) => {
  expect(quoteForCmd(words, 'argument')).toBe(line);
});

test('no variable is replaced, and no line ends early', () => {
  expect(quoteForCmd(['echo', '%PATH%'], 'argument')).toBe('echo ^%PATH^%');
  expect(quoteForCmd(['echo', '%PATH%'], 'batch file')).toBe('echo %%PATH%%');
  // No quoting keeps a line break within one command, so it is refused.
  expect(() => quoteForCmd(['echo', 'a\nformat c:'], 'argument')).toThrow('line break');
});
