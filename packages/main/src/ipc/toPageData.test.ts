/*
 * Checks that what `toPageData` returns survives `structuredClone`, which throws on functions.
 */
import { expect, test } from 'vitest';
import { toPageData } from './toPageData.ts';

class Engine {
  readonly name = 'a';
  readonly started = new Date(5);
  readonly ping = () => {};
}

test('functions and circles stay here; everything else arrives, also twice', () => {
  const engine = new Engine();
  const endless: Record<string, unknown> = { engine, list: [engine, () => {}, undefined] };
  // The way back to `endless` is met while that is still being copied, so it yields undefined and
  // `self` ends up as an empty record. `engine` is finished by the time the list repeats it, so it
  // arrives twice.
  endless.self = { endless };
  const values = new Map<string, unknown>([
    ['bytes', new Uint8Array([1])],
    ['open', () => {}],
  ]);
  const expected = { name: 'a', started: new Date(5) };
  expect(structuredClone(toPageData([endless, values]))).toStrictEqual([
    { engine: expected, list: [expected, undefined, undefined], self: {} },
    new Map([
      ['bytes', new Uint8Array([1])],
      ['open', undefined],
    ]),
  ]);
});

test('an error arrives, whatever has caused it', () => {
  const error = new TypeError('No answer', { cause: { retry: () => {} } });
  expect(structuredClone(toPageData([error]))).toMatchObject([{ name: 'TypeError', message: 'No answer' }]);
});
