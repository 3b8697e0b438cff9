import { expect, test } from 'vitest';
import { ContextValues } from './context-values.ts';

test.each([
  ['whole', 'text'],
  ['a.b.c', 1],
  ['a.list.1', 'second'],
  // A key that was stored with its dots comes before what lies inside another value.
  ['a.b.stored', 'whole key'],
  ['a.off.c', false],
  ['a.x.c', undefined],
  ['missing', undefined],
  ['missing.b', undefined],
  ['', undefined],
  // Nothing that every object or text has.
  ['constructor', undefined],
  ['a.toString', undefined],
  ['whole.length', undefined],
])('the value of "%s" is %s', (key, value) => {
  const values = new ContextValues({
    whole: 'text',
    a: { b: { c: 1, stored: 'inside' }, list: ['first', 'second'], off: false },
    'a.b.stored': 'whole key',
  });
  expect(values.getValue(key)).toBe(value);
});

test('the collected values follow changes, a copy or a clone does not', () => {
  const values = new ContextValues({ a: 1 });
  const [all, copy, clone] = [values.collectAllValues(), values.value, values.clone()];
  values.setValue('b', 2);
  values.removeValue('a');
  expect(all).toEqual({ b: 2 });
  expect(copy).toEqual({ a: 1 });
  expect(clone.value).toEqual({ a: 1 });
});
