/*
 * Drives the log view in a browser with logs that the tests write themselves, and reads the rows
 * that the terminal shows. A test renders the view, waits until it has opened a log, and then
 * sends pieces of text through the callback that the log was given. The terminal draws later than
 * it is written to, so expected rows are polled.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import type { LogSource } from './LogSource.ts';
import LogView from './LogView.svelte';

// No setting has a value here. Tests that need a short scrollback answer anew before they render.
beforeEach(() => page.answer({ getConfigurationValue: async () => undefined }));

/** A log that the test writes. */
function createLog(name?: string) {
  // Each opening is kept, so that a test can also write through a callback that the view has
  // already given up.
  const opened: TextStreamCallback[] = [];
  const end = vi.fn();
  const source: LogSource = {
    name,
    open: callback => {
      opened.push(callback);
      return end;
    },
  };
  // Writes to the newest opening. Before the first one the text is lost, which is why the tests
  // wait for `opened`.
  return { source, opened, end, write: (text: string) => opened.at(-1)?.('data', text) };
}

/**
 * Reads just the rows in sight, not the whole scrollback. Empty rows are left out, and the spaces
 * around a line are cut off.
 */
function readLines({ container }: { container: Element }): string[] {
  return [...container.querySelectorAll('.xterm-rows > div')]
    .map(({ textContent }) => textContent.trim())
    .filter(line => line !== '');
}

test('lines of several logs stand below each other under the names of their logs', async () => {
  const [web, db] = [createLog('web'), createLog('db-main')];
  const sources = [web.source, db.source];
  const properties = { id: 'shop', sources, message: 'Log output of shop' };
  const screen = await render(LogView, { props: properties });
  const lines = () => readLines(screen);
  await expect.element(screen.getByText('Log output of shop')).toBeVisible();
  await expect.poll(() => db.opened).toHaveLength(1);
  // A line comes out when its end arrives: `GET /` and `slow ` wait for their second pieces, so
  // `ready` is first, although `GET /` was written before it. `web` is filled up to the seven
  // characters of `db-main`.
  web.write('GET /');
  db.write('ready\nslow ');
  web.write('index\n');
  db.write('query\n');
  await expect.poll(lines).toEqual(['db-main  | ready', 'web      | GET /index', 'db-main  | slow query']);

  // With other logs the view begins anew, in the colours that they had.
  await screen.rerender({ id: 'shop/db', sources: [db.source] });
  await expect.poll(() => db.opened).toHaveLength(2);
  expect(web.end).toHaveBeenCalledOnce();
  // The view has ended this log, so what still comes through its old callback must not be shown.
  web.opened[0]?.('data', 'late\n');
  db.write('again\n');
  await expect.poll(lines).toEqual(['db-main  | again']);
  const prefix = screen.getByText('db-main').element();
  // `db-main` got its colour as the second of two logs. It is now the first, and would change its
  // colour if that were chosen by position again.
  expect(prefix.className).toContain('xterm-fg-3');

  // Of a group that is gone nothing stays.
  await screen.rerender({ id: 'shop/', sources: [] });
  await expect.element(screen.getByText('Log output of shop')).toBeVisible();
  await screen.unmount();
  // `db` was opened twice, and each opening is ended once. Unmounting must not end one again.
  expect(db.end).toHaveBeenCalledTimes(2);
});

test('what is read further up in a busy log stays there, and the newest lines come at the end', async () => {
  // With 100 lines of scrollback, the 300 lines of one `write` already push out the first ones.
  page.answer({ getConfigurationValue: async key => (key.endsWith('scrollback') ? 100 : undefined) });
  const log = createLog();
  const screen = await show(log.source);
  await expect.poll(() => log.opened).toHaveLength(1);
  const write = (start: number): void => {
    for (let index = start; index < start + 300; index++) log.write(`line ${index}\n`);
  };
  write(0);
  await expect.poll(() => readLines(screen).at(-1)).toBe('line 299');
  // The click gives the terminal the focus, without which it would not get the keys.
  await userEvent.click(screen.getByText('line 299'), { force: true });
  await userEvent.keyboard('{PageUp}');
  await expect.poll(() => readLines(screen).at(-1)).not.toBe('line 299');
  const read = readLines(screen);
  // These lines would push what is being read out of the scrollback if they went into the terminal
  // right away.
  write(300);
  // A fixed wait, since a poll would succeed at once, before the new lines could have moved
  // anything.
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(readLines(screen)).toEqual(read);
  await userEvent.keyboard('{End}');
  await expect.poll(() => readLines(screen).at(-1)).toBe('line 599');
});

test('what came while somebody read further up is found, and where only the end of a log is here it says so', async () => {
  page.answer({ getConfigurationValue: async key => (key.endsWith('scrollback') ? 100 : undefined) });
  const log = createLog();
  const screen = await show(log.source);
  await expect.poll(() => log.opened).toHaveLength(1);
  const write = (start: number): void => {
    for (let index = start; index < start + 300; index++) log.write(`line ${index}\n`);
  };
  write(0);
  await expect.poll(() => readLines(screen).at(-1)).toBe('line 299');
  await userEvent.click(screen.getByText('line 299'), { force: true });
  await userEvent.keyboard('{PageUp}');
  await expect.poll(() => readLines(screen).at(-1)).not.toBe('line 299');
  const read = readLines(screen);
  write(300);
  await screen.getByLabelText('Find').fill('line 12');
  await expect.element(screen.getByText(/^Nothing found in the last 1\d\d lines$/)).toBeVisible();
  expect(readLines(screen)).toEqual(read);
  await screen.getByLabelText('Find').fill('LINE 590');
  await expect.poll(() => readLines(screen)).toContain('line 590');
  await expect.element(screen.getByText('Nothing found')).not.toBeInTheDocument();
});

test('what came while the view stood still for what was found is found, too', async () => {
  page.answer({ getConfigurationValue: async key => (key.endsWith('scrollback') ? 100 : undefined) });
  const log = createLog();
  const screen = await show(log.source);
  await expect.poll(() => log.opened).toHaveLength(1);
  const lines = (start: number) =>
    Array.from({ length: 300 }, (_, index) => `line ${start + index}\n`).join('');
  log.write(lines(0));
  await expect.poll(() => readLines(screen).at(-1)).toBe('line 299');
  await screen.getByLabelText('Find').fill('line 29');
  log.write(lines(300));
  await screen.getByLabelText('Find').fill('line 520');
  await expect.poll(() => readLines(screen)).toContain('line 520');

  // The next match can be there, too, before the search begins at the top again.
  log.write(`${lines(600)}line 520 again\n`);
  await screen.getByRole('button', { name: 'Next Match' }).click();
  await expect.poll(() => readLines(screen)).toContain('line 520 again');
});

/** The view of running logs, with room for many lines. */
async function show(...sources: readonly LogSource[]) {
  // The terminal's rows depend on the room it gets. Without a height of its own, the area could
  // show fewer lines than a test expects at once.
  const area = document.createElement('div');
  area.style.height = '600px';
  document.body.append(area);
  const properties = { id: 'shop', sources, message: 'Log output of shop' };
  return render(LogView, { props: properties, target: area });
}

test.each([
  ['the cursor', '\x1b[2A\x1b[2K'],
  ['the screen', '\x1b[2J\x1b[3J\x1b[H'],
  ['the whole terminal', '\x1bc'],
  ['another screen, in eight bits', '\x9b?1049h'],
  ['what scrolls', '\x1b[1;2r'],
  ['the letters', '\x1b(0'],
  ['the colours', '\x1b[31;42;8m'],
  ['a link', '\x1b]8;;https://example.com\x1b\\'],
  ['a title without an end', '\x1b]0;'],
  ['a line feed of another kind', '\x0bdb  '],
  ['the name before it', '\b\b\b\b\b\b\b\b\bdb  '],
])('by %s, one of several logs changes no lines but its own', async (_name, attack) => {
  const [web, db] = [createLog('web'), createLog('db')];
  const screen = await show(web.source, db.source);
  await expect.poll(() => db.opened).toHaveLength(1);
  db.write('query 1\n');
  // The sequence stands inside a line of `web`, between two lines of `db`. Of such sequences only
  // tabs and colours are let through, and the colours are reset at the end of the line.
  web.write(`GET${attack}\n`);
  db.write('query 2\n');
  // The line of `web` may keep what is plain text: the case with `\x0b` leaves `GETdb`. It must
  // still be one line under its own name.
  await expect
    .poll(() => readLines(screen))
    .toEqual(['db   | query 1', expect.stringMatching(/^web {2}\| GET/), 'db   | query 2']);
  // Both rows belong to `db`, so their parts must have the same classes. A colour that leaked out
  // of the row between them would show in the second.
  const [before, , after] = screen.container.querySelectorAll('.xterm-rows > div');
  const colors = (line?: Element): string[] => [...(line?.children ?? [])].map(({ className }) => className);
  expect(colors(after)).toEqual(colors(before));
});

test('what the program of a single log clears off the screen stays above, and can be copied', async () => {
  page.answer({ getConfigurationValue: async () => undefined, clipboardWriteText: async () => {} });
  const log = createLog();
  const screen = await show(log.source);
  await expect.poll(() => log.opened).toHaveLength(1);
  const clearings = [
    '\x1bc',
    '\x1b[H\x1b[2J\x1b[3J',
    '\x1b[1;1H\x1b[0J',
    '\x1b[?1049h\x1b[?1000h',
    '\x1b[?1049l',
  ];
  for (const [index, clearing] of clearings.entries()) {
    // Cuts the sequences in two: `\x1b[?104` has to be held back until `9l` completes it. Only
    // `\x1bc`, two characters long, arrives whole in the second piece.
    log.write(`line ${index}\n${clearing.slice(0, -2)}`);
    log.write(clearing.slice(-2));
  }
  log.write('end\n');
  await expect.poll(() => readLines(screen)).toEqual(['end']);
  await userEvent.click(screen.getByText('end'), { force: true });
  await userEvent.keyboard('{Home}');
  const above = clearings.map((_, index) => `line ${index}`);
  // `\x1b[3J` would empty the scrollback and `\x1bc` reset the terminal. That all lines are still
  // above shows that a new screen was begun instead.
  await expect.poll(() => readLines(screen)).toEqual([...above, 'end']);
  // The program has also asked for mouse events with `\x1b[?1000h`. If that reached the terminal,
  // the double click would go to the program and select nothing.
  await userEvent.dblClick(screen.getByText('end'), { force: true });
  await userEvent.keyboard('{Control>}{Shift>}C{/Shift}{/Control}');
  expect(vi.mocked(window.clipboardWriteText).mock.calls).toEqual([['end']]);
});

test('what is no text garbles nothing that a single log says later', async () => {
  const log = createLog();
  const screen = await show(log.source);
  await expect.poll(() => log.opened).toHaveLength(1);
  // Each of these would last beyond its line: other letters, insert mode, a smaller scrolling
  // area, no tab stops, or a string without an end that swallows what follows. With the tab stops
  // in place, the tab after the five letters of `query` leads to column eight, which makes three
  // spaces.
  for (const noise of ['\x1b(0', '\x0e', '\x1b[4h', '\x1b[1;2r', '\x1b[3g', '\x1bP', '\x1b]0;'])
    log.write(`${noise}\nquery\t1\r\n`);
  await expect.poll(() => readLines(screen)).toEqual(Array.from({ length: 7 }, () => 'query   1'));
});
