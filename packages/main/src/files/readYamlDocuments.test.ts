/*
 * Pins down how YAML texts turn into plain data. The tables show what becomes a number, a boolean
 * or a text, and which whole numbers are refused when their digits have to be kept. Further tests
 * guard against texts that are costly to read, and show what repeated names and aliases yield.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { expect, test } from 'vitest';
import { readYamlDocuments } from './readYamlDocuments.ts';

test.each<[string, unknown]>([
  ['yes', true],
  ['Off', false],
  ['0644', 420],
  ['08', 8],
  ['1_000', 1000],
  ['-0x1F', -31],
  ['0b11', 3],
  ['.5', 0.5],
  ['12e3', 12_000],
  ['e2', 'e2'],
  ['-E5', '-E5'],
  ['1234e567', '1234e567'],
  ['12:30', '12:30'],
  ['2020-01-02', '2020-01-02'],
  ['10.0.0.1', '10.0.0.1'],
  ['100Mi', '100Mi'],
  ['_1', '_1'],
  ['"0644"', '0644'],
])('%s means the same as to kubectl', async (written, value) => {
  // The brackets make a list of one entry in one document, hence the two layers around the value.
  // For 0644, read as octal, that value is 6 * 64 + 4 * 8 + 4 = 420.
  expect(await readYamlDocuments(`[${written}]`)).toEqual([[value]]);
});

test.each([
  ['9007199254740993', true],
  ['-0x20000000000001', true],
  // A double has this one, but is written as 1152921504606847000.
  ['1152921504606846976', true],
  ['9007199254740994', false],
  ['1000000000000000000000', false],
  ['0.12345678901234567891', false],
  ['"9007199254740993"', false],
])('%s is refused where numbers have to keep their digits: %s', async (written, isRefused) => {
  const read = readYamlDocuments(`a: 1\nb: ${written}`, true).then(() => '', messageOf);
  expect(await read).toMatch(isRefused ? /too large a number .* at line 2, column 4\.$/ : /^$/);
});

test('of many such numbers in one line, the first is soon refused', async () => {
  const text = `[${'12345678901234567890,'.repeat(30_000)}]`;
  const start = performance.now();
  await expect(readYamlDocuments(text, true)).rejects.toThrow('line 1, column 2.');
  expect(performance.now() - start).toBeLessThan(5000);
});

// In the second case each of nine lists names the one before it nine times, so the last would
// unfold to 9 to the power of 9, or 387,420,489, copies of the first.
test.each([
  ['keys within keys', '? '.repeat(300), 'A list or a map is used as a key.'],
  [
    'aliases of aliases',
    `a: &a0 [1]\n${Array.from({ length: 9 }, (_, i) => `a${i}: &a${i + 1} [${`*a${i},`.repeat(9)}]`).join('\n')}`,
    'Excessive alias count',
  ],
])('refuses %s, which would never end', async (_what, text, message) => {
  await expect(readYamlDocuments(text)).rejects.toThrow(message);
});

test('takes an alias that is used often, and the last one of two fields with one name', async () => {
  const text = `one: &one {a: 1}\nall: [${'*one,'.repeat(500)}]\none: 2`;
  // The aliases keep the map that the first field named one held, though the later field replaces
  // it.
  expect(await readYamlDocuments(text)).toEqual([{ one: 2, all: Array(500).fill({ a: 1 }) }]);
});
