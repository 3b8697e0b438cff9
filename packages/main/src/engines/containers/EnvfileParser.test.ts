/*
 * Writes env files into a temporary folder and runs the real parser over them, so that the size
 * check, the decoding and the parsing of lines all take part. The table takes one line at a time;
 * the tests behind it take several files together, and the failures.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { EnvfileParser } from './EnvfileParser.ts';

async function parse(...contents: (string | Buffer)[]): Promise<string[]> {
  const folder = await createTemporaryFolder();
  // The names 0.env, 1.env and so on let the failures be matched by file.
  const paths = contents.map((_, index) => join(folder, `${index}.env`));
  await Promise.all(paths.map((path, index) => writeFile(path, contents[index] ?? '')));
  return new EnvfileParser().parseEnvFiles(paths);
}

test.each([
  ['A=1', 'A=1'],
  ['B="x y"', 'B=x y'],
  ["C='q' # note", 'C=q'],
  ['D=v # note', 'D=v'],
  ['E=a=b', 'E=a=b'],
  ['F=', 'F='],
  ['G="say \\"hi\\" now" # note', 'G=say "hi" now'],
  ['H="open', 'H="open'],
  [' I =x#y', 'I=x#y'],
  ['J="', 'J="'],
])('%s', async (line, entry) => {
  expect(await parse(line)).toEqual([entry]);
});

test('the files follow one another; comments, empty lines, and the marks and line ends of Windows don’t count', async () => {
  const ofPowerShell = Buffer.from('\uFEFF# third=0\r\nC=é\r\n', 'utf16le');
  // The mark stands before the #, so these comments are only known as such once it is taken off.
  const files = ['\uFEFF# first=0\r\nA=1\r\n\r\n', 'B=2\n', ofPowerShell];
  expect(await parse(...files)).toEqual(['A=1', 'B=2', 'C=é']);
});

test('what isn’t a variable, or too large, fails with the file’s name', async () => {
  await expect(parse('A=1\nnonsense')).rejects.toThrow(/0\.env is not a valid env file\. .* Found nonsense$/);
  await expect(parse('=')).rejects.toThrow('not a valid env file');
  // With A= before them, the letters make 1,048,576 bytes, the largest size that passes.
  const longest = `A=${'x'.repeat(1024 * 1024 - 2)}`;
  expect(await parse(longest)).toEqual([longest]);
  await expect(parse(`${longest}x`)).rejects.toThrow(/0\.env is too big\. Maximum size is 1MB\.$/);
});
