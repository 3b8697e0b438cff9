/*
 * Feeds a terminal that finishes a piece only when the test calls `take`, so that text piles up in
 * the `TerminalFeed` as it would behind a slow one. The view stays at the newest line, so nothing
 * is held back for a reader. With 10 rows and 90 lines of scrollback, 100 lines are worth keeping.
 */
import { expect, test, vi } from 'vitest';
import { TerminalFeed } from './TerminalFeed.ts';

/** A terminal that takes one piece after the other, each when the test says so. */
function setUp() {
  const taken: string[] = [];
  const callbacks: (() => void)[] = [];
  const feed = new TerminalFeed({
    cols: 80,
    rows: 10,
    options: { scrollback: 90 },
    buffer: { active: { baseY: 0, viewportY: 0 } },
    onScroll: () => {},
    onResize: () => {},
    write: (text, callback) => {
      taken.push(text);
      callbacks.push(callback);
    },
  });
  const take = (): void => callbacks.shift()?.();
  const finish = (): void => {
    // Each callback can make the feed write its next piece, which adds another callback.
    while (callbacks.length > 0) take();
  };
  return { feed, taken, take, finish };
}

const lines = (count: number, start = 0): string =>
  Array.from({ length: count }, (_, index) => `line ${start + index}\n`).join('');

test('text arrives whole and in order, whatever its pieces', () => {
  const { feed, taken, finish } = setUp();
  const long = `${'x'.repeat(200_000)}\n`;
  for (const text of ['a', 'b\nc', long, 'd']) feed.write(text);
  finish();
  expect(taken.join('')).toBe(`ab\nc${long}d`);
  // So that the page goes on between them.
  expect(Math.max(...taken.map(({ length }) => length))).toBeLessThanOrEqual(65_536);
});

test('of text that comes too fast, the lines that the terminal can show arrive', () => {
  const { feed, taken, finish } = setUp();
  feed.write('\x1b[31mred');
  for (let part = 0; part < 100; part++) feed.write(lines(10_000, part * 10_000));
  finish();
  const text = taken.join('');
  expect(text.endsWith(lines(100, 999_900))).toBe(true);
  // Pieces are dropped whole, so more than 100 lines arrive, but little of the more than eleven
  // million characters.
  expect(text.length).toBeLessThan(200_000);
  // What was left out could have ended the colour.
  expect(text.startsWith('\x1b[31mred\x1b[m')).toBe(true);
});

test('clearing drops what waits and empties the terminal before new text', () => {
  const { feed, taken, finish } = setUp();
  feed.write('shown');
  feed.write('waiting');
  feed.clear();
  feed.write('new');
  finish();
  // "shown" was already handed over. The reset and the new text waited together and so became one
  // piece.
  expect(taken).toEqual(['shown', '\x1bc\x1b[?25lnew']);
});

test('what waits is found also while more comes all the time', async () => {
  const { feed, take } = setUp();
  const find = vi.fn(() => feed.reveal('needle'));
  feed.write('shown');
  feed.write('needle');
  // Awaiting it here would never end, as the terminal moves on only with `take`.
  void find();
  for (let piece = 0; piece < 10; piece++) {
    feed.write('more');
    take();
    // Lets `reveal` go on after the piece just taken.
    await Promise.resolve();
  }
  expect(find).toHaveResolvedWith(true);
});
