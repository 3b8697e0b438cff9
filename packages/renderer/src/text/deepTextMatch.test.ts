import { expect, test } from 'vitest';
import { deepTextMatch } from './deepTextMatch.ts';

const record = {
  name: 'Web',
  port: 8080,
  running: true,
  labels: { owner: 'Platform Team' },
  names: ['/shop-web-1', { alias: 'frontend' }],
  none: null,
};

test.each([
  ['WEB', true],
  ['platform t', true],
  ['FrontEnd', true],
  ['', true],
  // Numbers, truth values and the names of fields are not searched.
  ['8080', false],
  ['true', false],
  ['owner', false],
])('"%s" is found: %s', (term, found) => {
  expect(deepTextMatch(record, term)).toBe(found);
});

test('a record without any text matches nothing', () => {
  expect(deepTextMatch({ port: 1, name: '', tags: [] }, '')).toBe(false);
});
