import { expect, test } from 'vitest';
import { splitWords } from './splitWords.ts';

test.each([
  [`ps  --format "{{json .}}"`, ['ps', '--format', '{{json .}}']],
  [String.raw`a 'b "c'd "e \"f\" \x" g\ h ''`, ['a', 'b "cd', String.raw`e "f" \x`, 'g h', '']],
  [`echo $HOME; rm -r * && \`id\``, ['echo', '$HOME;', 'rm', '-r', '*', '&&', '`id`']],
  [`it's "broken`, [`it's`, '"broken']],
])('%s has the words of a shell, and nothing else of it', (line, words) => {
  expect(splitWords(line, false)).toEqual(words);
});

test('on Windows a backslash is a part of a path', () => {
  expect(splitWords(String.raw`C:\a\b "C:\c d"`, true)).toEqual([String.raw`C:\a\b`, String.raw`C:\c d`]);
});
