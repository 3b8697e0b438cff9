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
  expect(await readYamlDocuments(`[${written}]`)).toEqual([[value]]);
});
