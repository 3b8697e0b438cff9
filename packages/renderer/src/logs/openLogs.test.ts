/*
 * Opens made-up logs on a target that only collects text, to check how their past is shared out,
 * put in order and continued. `show` returns once each log has been opened, which happens after
 * the past was written. Anything further comes only through the callbacks that it keeps.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { stripVTControlCharacters } from 'node:util';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import { expect, test, vi } from 'vitest';
import type { LogSource } from './LogSource.ts';
import { openLogs } from './openLogs.ts';

/** Lines of a log, one each second from a minute on. */
const past = (minute: number, lines: readonly string[]): string =>
  lines
    .map((line, second) => `2026-01-02T03:0${minute}:${String(second).padStart(2, '0')}.5Z ${line}\n`)
    .join('');

/**
 * More lines than the view has rows, so a log with all of them takes whatever it can get.
 */
const requests = Array.from({ length: 30 }, (_, index) => `GET /${index}`);

/** Opens logs in a view of twenty rows, ten of which are for what comes next, and answers with what that shows. */
async function show(pasts: Record<string, () => Promise<string>>, minor?: string) {
  const opened = new Map<string, { callback: TextStreamCallback; after: string | undefined }>();
  const sources = Object.entries(pasts).map(
    ([name, readPast]): LogSource => ({
      name,
      isMinor: name === minor,
      readPast,
      open: (callback, after) => {
        opened.set(name, { callback, after });
        return () => {};
      },
    }),
  );
  let text = '';
  const write = (piece: string) => (text += piece);
  openLogs(sources, new Map(), { size: { rows: 20, columns: 40 }, write });
  // A log that doesn't answer is waited for three seconds, longer than `waitFor` would wait by
  // default.
  await vi.waitFor(() => expect(opened.size).toBe(sources.length), { timeout: 5000 });
  const lines = (): string[] => stripVTControlCharacters(text).split('\n').slice(0, -1);
  return { opened, lines };
}

// Ten rows for two logs make five each. Two lines leave three rows over, so `proxy` gets eight.
// With its prefix of 9 characters, the line of 130 fills four rows of 40 columns, and `end` the
// fifth, so `old` no longer fits.
test.each([
  ['its share', ['1', '2', '3', '4', '5', '6', '7'], ['3', '4', '5', '6', '7'], 5],
  ['what it needs', ['started', 'crashed'], ['started', 'crashed'], 8],
  ['as many lines as fit into its share', ['old', 'x'.repeat(130), 'end'], ['x'.repeat(130), 'end'], 5],
])('beside a chatty log, another shows %s of its past', async (_name, lines, shown, others) => {
  const { lines: all } = await show({
    proxy: async () => past(2, requests),
    app: async () => past(1, lines),
  });
  expect(all()).toEqual([
    ...shown.map(line => `app    | ${line}`),
    ...requests.slice(-others).map(line => `proxy  | ${line}`),
  ]);
});

// A single major log may fill all 20 rows: 17 lines leave three for `setup`. Two of them share
// ten, five each, and the other ten have room for all seven lines of `setup`.
test.each([
  ['nothing beside a log that fills the view', { app: 30 }, { app: 20 }],
  ['the rows that another leaves', { app: 17 }, { app: 17, setup: 3 }],
  ['the rows that several leave', { app: 30, proxy: 30 }, { app: 5, proxy: 5, setup: 7 }],
])('a minor log shows %s', async (_name, others, shown) => {
  const told = (count: number) => async () =>
    // Colours take no room.
    past(
      2,
      requests.slice(0, count).map(line => `\x1b[38;5;208m${line}\x1b[39m \x1b[1m200\x1b[22m`),
    );
  const pasts = Object.entries({ ...others, setup: 7 }).map(([name, count]) => [name, told(count)] as const);
  const { lines } = await show(Object.fromEntries(pasts), 'setup');
  const counts = Map.groupBy(lines(), line => line.split(' ')[0]);
  expect(Object.fromEntries([...counts].map(([name, { length }]) => [name, length]))).toEqual(shown);
});

test('the past of logs stands in the order of time, and each goes on behind it', async () => {
  const { opened, lines } = await show({
    // U+2028 ends a line for `.` and `$` in a regular expression, but not in a log, so the text
    // behind it must stay.
    app: async () => past(1, ['one', 'three\u2028(3)']) + past(3, ['five']),
    db: async () => past(2, ['four']),
  });
  opened.get('app')?.callback('data', 'six\n');
  expect(lines()).toEqual([
    'app  | one',
    'app  | three\u2028(3)',
    'db   | four',
    'app  | five',
    'app  | six',
  ]);
  // The time of the last line that `db` has told: the log is opened behind it, so that no line
  // comes twice.
  expect(opened.get('db')?.after).toBe('2026-01-02T03:02:00.5Z');
});

test('a log that tells nothing of its past does not keep the others back', async () => {
  const { opened, lines } = await show({
    app: async () => past(1, ['one']),
    refused: () => Promise.reject(new Error('waiting to start')),
    // Answers long after the others have stopped waiting. Without `ref` the timer doesn't keep the
    // process running.
    silent: () => sleep(60_000, '', { ref: false }),
  });
  expect(lines()).toEqual(['app      | one']);
  expect(opened.get('refused')?.after).toBeUndefined();
});
