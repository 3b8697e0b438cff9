/*
 * Feeds made-up logs to LogText, as frames or as plain text and often in small pieces, and
 * compares what comes out. Most tests read a log, call restart and read it again with something
 * added, since what is known is carried from one reading to the next. The others look at which
 * times belong to the engine and which to the program, and at the cost of very long lines.
 */
import { expect, test } from 'vitest';
import { LogText } from './LogText.ts';

/**
 * With its blank this has 31 characters, the TIME_LENGTH of LogText, and the nine digits that PART
 * looks for.
 */
const time = (second: number): string => `2026-01-02T03:04:${String(second).padStart(2, '0')}.100000000Z `;
const log = Array.from({ length: 60 }, (_, second) => `${time(second)}line ${second} ü\n`).join('');
const lines = (from: number, to: number): string =>
  Array.from({ length: to - from }, (_, index) => `line ${from + index} ü\n`).join('');

function frame(kind: number, content: string): Buffer {
  const header = Buffer.from([kind, 0, 0, 0, 0, 0, 0, 0]);
  // The size counts bytes, not characters: ü takes two.
  header.writeUInt32BE(Buffer.byteLength(content), 4);
  return Buffer.concat([header, Buffer.from(content)]);
}
const inFrames = (text: string): Buffer =>
  Buffer.concat(text.match(/.*\n/g)?.map(line => frame(1, line)) ?? []);

/** Reads a log in pieces of a size, and answers what was new in it. */
function read(text: LogText, content: Buffer, size = content.length): string {
  let result = '';
  for (let start = 0; start < content.length; start += size) {
    // The copy matters: OutputFrames moves contents within the memory it gets, and one test reads
    // the same content twice.
    result += text.take(Buffer.from(content.subarray(start, start + size)));
  }
  return result;
}

test.each([
  ['lines', (text: string) => Buffer.from(text), 7],
  ['lines', (text: string) => Buffer.from(text), 10_000],
  ['frames', inFrames, 7],
  ['frames', inFrames, 10_000],
])('of a log in %s that is read again, only what is new comes', (_form, pack, size) => {
  const text = new LogText();
  const half = log.slice(0, log.indexOf(time(30)) + 40);
  // It breaks off within a line.
  expect(read(text, pack(half), size)).toBe(lines(0, 30));
  text.restart();
  expect(read(text, pack(log.slice(log.indexOf(time(20)))), size)).toBe(lines(30, 60));
  // The log was emptied meanwhile.
  text.restart();
  expect(read(text, pack('2026-01-02T03:05:00Z next\n'), size)).toBe('next\n');
});

test('lines of the same time are told apart by their number', () => {
  const text = new LogText();
  const line = (name: string): string => `2026-01-02T03:04:05+02:00 ${name}\n`;
  expect(text.take(Buffer.from(line('a') + line('b')))).toBe('a\nb\n');
  text.restart();
  // Two lines of this time are known, so the count drops a and b; c then raises it to three for
  // the next reading.
  expect(text.take(Buffer.from(line('a') + line('b') + line('c')))).toBe('c\n');
  text.restart();
  expect(text.take(Buffer.from(line('a') + line('b') + line('c') + line('d')))).toBe('d\n');
});

test('what was left without an end is known also behind a newer line of the other output', () => {
  const text = new LogText({ endsLines: true });
  const end = frame(1, `${time(1)}without end`);
  expect(text.take(Buffer.from(end)) + text.end()).toBe('without end\n');
  text.restart();
  // The line of second 2 comes behind that of second 3 and is still new, because times are
  // compared with what was known at the restart, not with the newest since.
  const next = [end, frame(2, `${time(3)}two\n`), frame(1, `${time(2)}one\n`)];
  expect(text.take(Buffer.concat(next))).toBe('two\none\n');
});

test('a program’s own times are part of its lines', () => {
  const text = new LogText();
  const content = '2026-01-02T03:04:05Z 2026-01-02T03:04:05Z INFO started\n';
  expect(text.take(Buffer.from(content))).toBe('2026-01-02T03:04:05Z INFO started\n');
  // This time has the form of an engine's. No line follows it here, so it is compared with the
  // clock and, being later, stays text.
  const login = 'Token { expires: 2999-01-02T03:04:05.123456789Z }\n';
  expect(text.take(Buffer.from(time(6) + login))).toBe(login);
  text.restart();
  // Had the year 2999 been taken for the line's time, this line would count as known.
  expect(text.take(Buffer.from(`${time(7)}next\n`))).toBe('next\n');
});

test.each([
  ['frames', inFrames, {}, 9, 7],
  ['the text of a pod', (text: string) => Buffer.from(text), { isOneRun: true }, 9, 7],
  // There, only the time of the following line can tell.
  ['the text of a terminal', (text: string) => Buffer.from(text), {}, 3, 10_000],
])(
  'a time that a program announces stays in its line once it is past, in %s',
  (_, pack, options, next, size) => {
    const renewals = [`next renewal at ${time(7)}(in 6 s)\n`, `next renewal\0${time(8)}(in 6 s)\n`];
    // For the terminal, 7 is later than the following line's 2, and 8 later than 3, so both stay
    // text. With a 9 there, the 8 would pass for the engine's.
    const content = `${time(1)}${renewals[0]}${time(2)}${renewals[1]}${time(next)}on\n`;
    expect(read(new LogText(options), pack(content), size)).toBe(`${renewals.join('')}on\n`);
  },
);

test('thousands of times in one line hold nothing up', () => {
  // The fractions put all 6000 times between those of the two lines, so the line is split at each
  // of them.
  const digits = Array.from({ length: 6000 }, (_, index) => String(index).padStart(9, '0'));
  const times = digits.map(fraction => `2026-01-02T03:04:05.${fraction}Z `).join('');
  const start = performance.now();
  new LogText().take(Buffer.from(`${time(1)}${times}\n${time(6)}on\n`));
  expect(performance.now() - start).toBeLessThan(1000);
});

test('a time with fewer digits is none that comes later', () => {
  const text = new LogText({ after: '2026-01-02T03:04:05.12Z' });
  // The shorter time sorts first only without its Z, which would come behind the digit 3.
  const later = Buffer.from('2026-01-02T03:04:05.12Z known\n2026-01-02T03:04:05.123Z new\n');
  expect(text.take(later)).toBe('new\n');
});

test.each([
  ['frames', (...parts: string[]) => Buffer.concat(parts.map(part => frame(1, part))), {}],
  ['a terminal’s text', (...parts: string[]) => Buffer.from(parts.join('')), {}],
  ['a pod’s text', (...parts: string[]) => Buffer.from(parts.join('')), { isOneRun: true }],
])('a very long line, which the engine keeps in parts, is one again from %s', (_form, pack, options) => {
  // Twenty parts of 16,384 characters are far more than the 64 KB that are held back, so the line
  // is handed over before its end has come.
  const parts = Array.from({ length: 20 }, (_, index) => String(index % 10).repeat(16_384));
  const content = pack(...parts.map(part => time(1) + part), `${time(1)}end\n`, `${time(2)}next\n`);
  for (const size of [1000, 65_536]) {
    const text = new LogText({ ...options, keepsTimes: true });
    expect(read(text, content, size)).toBe(`${time(1)}${parts.join('')}end\n${time(2)}next\n`);
  }
});

test('what comes on the other output meanwhile stays out of a long line', () => {
  const long = 'x'.repeat(16_384);
  const parts = [frame(1, time(1) + long), frame(2, `${time(2)}failed\n`), frame(1, `${time(1)}end\n`)];
  // The long line is still below 64 KB and waits for its end, so the other output's line comes
  // first.
  expect(read(new LogText(), Buffer.concat(parts), 1000)).toBe(`failed\n${long}end\n`);
});

test('wherever a very long line in frames is cut, its own times stay, and only those', () => {
  // The 80 lengths move the end of the first piece from behind the program's time to before it.
  // Only the time(1) that begins each frame is the engine's.
  for (let length = 65_450; length < 65_530; length++) {
    const start = frame(1, `${time(1)}${'x'.repeat(length)}${time(59)}`);
    const content = Buffer.concat([start, frame(1, `${time(1)}${time(59)}on\n`)]);
    expect(read(new LogText(), content, 65_560).slice(length)).toBe(`${time(59)}${time(59)}on\n`);
  }
});

test.each([
  ['frames', (...parts: string[]) => Buffer.concat(parts.map(part => frame(1, part)))],
  ['a terminal’s text', (...parts: string[]) => Buffer.from(parts.join(''))],
])('what one run has left without an end does not begin the next one’s line in %s', (_form, pack) => {
  // The inner time is older than the line's own, so it can't be the start of a further part.
  const end = `${time(3)}said ${time(2)} end`;
  for (let size = 1; size < 100; size++) {
    const text = new LogText({ endsLines: true });
    expect(read(text, pack(end), size) + text.end()).toBe(`said ${time(2)} end\n`);
    text.restart();
    // As text, the unfinished line and the time of second 4 touch; that time must begin a new
    // line.
    expect(read(text, pack(end, `${time(4)}start\n`, `${time(5)}on\n`), size)).toBe('start\non\n');
  }
});

test('a line of 50 MB without an end comes in parts, and costs no more than others', () => {
  const text = new LogText();
  const piece = Buffer.from('x'.repeat(16_384));
  let length = text.take(Buffer.from(time(1))).length;
  const start = performance.now();
  for (let index = 0; index < 3200; index++) length += text.take(piece).length;
  // 3200 pieces make 52,428,800 characters; the margin is for what is still held back.
  expect(length).toBeGreaterThan(52_000_000);
  expect(performance.now() - start).toBeLessThan(2000);
});

test('what the machine of a pod remarks is told once, and the log can go on behind its last line', () => {
  const text = new LogText();
  const first = '2026-01-02T03:04:05.100000000Z one two\n';
  const remark = 'failed to create fsnotify watcher: too many open files';
  const take = (piece: string): string => text.take(Buffer.from(piece));
  // Without its line end the remark waits for the next piece. It has no time, so the last time
  // stays that of the line before.
  expect(take(first + remark) + take('\n')).toBe(`one two\n${remark}\n`);
  expect(text.last).toBe('2026-01-02T03:04:05.100000000Z');
  text.restart();
  const next = '2026-01-02T03:04:06.100000000Z \n';
  // The empty line has a new time and comes; the remark is the one kept over the restart, and
  // doesn't.
  expect(take(first + next + remark) + take('\n')).toBe('\n');
});
