import { expect, test } from 'vitest';
import { deepTextMatch } from './deepTextMatch.ts';

const record = {
  name: 'Web',
  port: 8080,
  running: true,
  labels: { owner: 'Platform Team' },
  names: ['/shop-web-1', { alias: 'frontend' }],
  none: null,
  image: 'sha256:8e1fdb2c7a90be4455dc0a1b3fe6d7c8091a2b3c4d5e6f708192a3b4c5d6e7f8',
  uid: '6f9619ff-8b86-d011-b42d-00cf4fc964ff',
};

test.each([
  ['WEB', true],
  ['platform t', true],
  ['FrontEnd', true],
  ['', true],
  ['sha256:8e1f', true],
  ['8e', true],
  ['dc0a1b', true],
  // Short words are in the middle of many an id.
  ['db', false],
  ['d011', false],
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
