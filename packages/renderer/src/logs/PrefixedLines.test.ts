import { expect, test } from 'vitest';
import { PrefixedLines } from './PrefixedLines.ts';

test.each([
  [['one\ntwo\n'], 'web | one\nweb | two\n'],
  [['on', 'e\n\ntw', 'o'], 'web | one\nweb | \nweb | two\n'],
  [['10%\r20', '%\r\ndone\r\n'], 'web | 10%\rweb | 20%\r\nweb | done\r\n'],
  [['x'.repeat(70_000), 'y\n'], `web | ${'x'.repeat(70_000)}\nweb | y\n`],
  [[], ''],
])('each line of %j gets its prefix, whatever the pieces', (pieces, expected) => {
  const lines = new PrefixedLines('web | ');
  const text = pieces.map(piece => lines.add(piece)).join('') + lines.finish();
  expect(text).toBe(expected);
});
