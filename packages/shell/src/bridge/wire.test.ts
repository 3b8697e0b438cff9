/*
 * Sends lists of values through `encode` and `decode` and expects them back unchanged, whichever
 * form the text takes. The last test looks only at the length of the text.
 */
import { expect, test } from 'vitest';
import { decode, encode } from './wire.ts';

test.each([
  [
    'repeated records',
    ['result', 1, [{ a: 'x', b: [1, '1', null] }, { b: [], a: 'x' }, { a: 'x' }, {}, [[]]]],
  ],
  ['names that look like others', [{ 'a","b': 1 }, { a: 1, b: 1 }, { 'a,b': 1, 1: 0, 0: true }]],
  ['a field that is no field as code', [JSON.parse('{"__proto__": {"isAdmin": true}}')]],
  ['what JSON has no form for', [undefined, Number.NaN, new Date(5), [new Map([[1, new Uint8Array([2])]])]]],
])('%s arrive as they were, in their order', (_case, values) => {
  const text = encode(values);
  expect(decode(text)).toStrictEqual(values);
  // A text in this form can also be run as code, where a literal `__proto__` would set the
  // prototype instead of a field. Comparing the JSON checks the order of the fields too, which
  // `toStrictEqual` ignores.
  if (text.startsWith('{')) {
    const received = decode(Function(`return ${text}`)());
    expect(JSON.stringify(received)).toBe(JSON.stringify(values));
  }
});

test('a list that contains itself, or has holes, arrives as it was', () => {
  const endless: unknown[] = [1];
  endless.push(endless);
  const [received] = decode(encode([endless]));
  // Identity, not likeness: the second item must be the received list itself.
  expect(Object(received)[1]).toBe(received);
  // biome-ignore lint/suspicious/noSparseArray: the hole is what the test is about
  expect(decode(encode([[1, , 3]]))).toStrictEqual([[1, , 3]]);
});

test('a long list of like records becomes much shorter', () => {
  const image = 'registry.example.com/shop/web@sha256:0123456789abcdef';
  const containers = Array.from({ length: 1000 }, (_, index) => ({
    id: `container-${index}`,
    image,
    state: 'running',
    labels: { project: 'shop' },
  }));
  expect(encode(containers).length).toBeLessThan(JSON.stringify(containers).length / 2);
});
