/*
 * Checks both directions between a command's text and its arguments, first each by itself and then
 * as a round trip. Splitting may lose empty arguments, as the case with `""` shows, so the round
 * trip has none.
 */
import { expect, test } from 'vitest';
import { joinCommandLine, splitCommandLine } from './commandLine.ts';

test.each([
  ['ls -la', ['ls', '-la']],
  ['sh  -c "echo hi"', ['sh', '-c', 'echo hi']],
  ['say "" --name="a b"', ['say', '--name=a b']],
  ['echo "open end', ['echo', 'open end']],
  [`sh -c 'echo "hi there"; sleep 5'`, ['sh', '-c', 'echo "hi there"; sleep 5']],
  [`echo "it's fine" isn't`, ['echo', "it's fine", "isn't"]],
  [String.raw`sh -c "echo \"a b\" \"c\"" \d`, ['sh', '-c', 'echo "a b" "c"', '\\d']],
  [String.raw`"C:\my dir\" "D:\other dir\"`, ['C:\\my dir\\', 'D:\\other dir\\']],
])('%s is split into %j', (text, args) => {
  expect(splitCommandLine(text)).toEqual(args);
});

test.each([
  [['sh', '-c', 'echo hi'], 'sh -c "echo hi"'],
  [['sh', '-c', 'echo "hi"'], `sh -c 'echo "hi"'`],
  ['/run.sh --all', '/run.sh --all'],
  [null, ''],
])('%j is shown as %s', (args, text) => {
  expect(joinCommandLine(args)).toBe(text);
});

test('quotes outlast a change of the text beside them', () => {
  // Each kind of quote alone, both together, and backslashes at the end: `C:\my dir\` must be
  // written as `"C:\my dir"\`, or its backslash would touch the closing quote.
  const args = [
    "--filter='a'",
    "isn't",
    `echo 'a b' "c"`,
    '{"a":1}',
    '"a b"',
    'C:\\my dir\\',
    `isn't \\"a\\\\" \\`,
  ];
  expect(splitCommandLine(`${joinCommandLine(args)} more`)).toEqual([...args, 'more']);
});
