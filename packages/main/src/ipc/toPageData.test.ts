import { expect, test } from 'vitest';
import { toPageData } from './toPageData.ts';

class Engine {
  readonly name = 'a';
  readonly started = new Date(5);
  readonly ping = () => {};
}

test('functions stay here; everything else arrives, also twice and in itself', () => {
  const endless: Record<string, unknown> = { engine: new Engine(), list: [1, () => {}, undefined] };
  endless.self = endless;
  const values = new Map<string, unknown>([
    ['bytes', new Uint8Array([1])],
    ['open', () => {}],
  ]);
  const expected: Record<string, unknown> = {
    engine: { name: 'a', started: new Date(5) },
    list: [1, undefined, undefined],
  };
  expected.self = expected;
  expect(structuredClone(toPageData([endless, endless, values]))).toEqual([
    expected,
    expected,
    new Map([
      ['bytes', new Uint8Array([1])],
      ['open', undefined],
    ]),
  ]);
});
