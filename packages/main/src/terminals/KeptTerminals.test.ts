/*
 * Runs kept terminals with a real screen emulator but with programs played by the test. Output
 * goes in through the listeners that the terminals hand to each started program, and each viewer
 * gathers what it is sent as text. Opening the same place again stands for a viewer who comes
 * back.
 */
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, onTestFinished, test, vi } from 'vitest';
import { KeptTerminals } from './KeptTerminals.ts';
import type { TerminalListener } from './TerminalListener.ts';

/** Terminals in which the test speaks for the programs. */
function createTerminals() {
  const terminals = new KeptTerminals(() => 100);
  const programs: TerminalListener[] = [];
  const process = { write: vi.fn(), resize: vi.fn(), end: vi.fn(async () => {}) };
  const open = async () => {
    const viewer = {
      text: '',
      onData: (text: string) => (viewer.text += text),
      onError: vi.fn(),
      onEnd: vi.fn(),
    };
    // The callback runs only when a program is really started, so the length of `programs` counts
    // the starts.
    const view = await terminals.open('web', viewer, async listener => {
      programs.push(listener);
      return process;
    });
    return { viewer, view };
  };
  onTestFinished(() => terminals.forget('web'));
  return { terminals, programs, process, open };
}

test('who comes back sees the screen in its own size, and alone is heard', async () => {
  const { programs, process, open } = createTerminals();
  const first = await open();
  await programs[0]?.onData('\x1b[?25l\x1b[31mred\x1b[m plain');
  expect(first.viewer.text).toContain('plain');

  const second = await open();
  // The second viewer gets nothing yet, since its size is unknown. The text goes to the screen
  // alone and arrives with the picture that `resize` triggers; from then on output such as `!` is
  // passed on directly.
  await programs[0]?.onData(' more');
  expect(second.viewer.text).toBe('');
  second.view.resize(40, 5);
  await programs[0]?.onData('!');
  // The hidden cursor comes last, because private modes are appended after the serialized screen.
  expect(second.viewer.text).toBe('\x1bc\x1b[31mred\x1b[0m plain more\x1b[?25l!');
  first.view.write('lost');
  // Hiding an outdated view must not detach the viewer that replaced it.
  first.view.hide();
  second.view.write('x');
  expect(process.write.mock.calls).toEqual([['x']]);
  expect(programs).toHaveLength(1);
});

test('steps by the thousand, which could be billions, are left out, but a wide line is whole', async () => {
  const { programs, open } = createTerminals();
  await open();
  // Makes one sequence with a count of 5000 for each final letter. None may leave a trace between
  // `ab` and `c`.
  const steps = [...'STLMbIZ'].map(final => `\x1b[5000${final}`).join('');
  await programs[0]?.onData(`ab${steps}c`);
  const { viewer, view } = await open();
  view.resize(300, 5);
  expect(viewer.text).toBe('\x1bcabc');
  // Prints one dash and repeats it 298 times, 299 in all, which still fits the 300 columns set
  // before.
  await programs[0]?.onData('\r\n-\x1b[298b');
  const next = await open();
  next.view.resize(300, 5);
  expect(next.viewer.text).toBe(`\x1bcabc\r\n${'-'.repeat(299)}`);
});

test('who comes back finds what stands behind an emoji in its column', async () => {
  const { programs, open } = createTerminals();
  await open();
  // The emoji fills two cells and the sequence moves to the fifth column, which leaves a gap of
  // two: hence `\x1b[2C` in the result. Were the emoji counted as one cell, the gap would be
  // three.
  await programs[0]?.onData('🚀\x1b[5Gready');
  const { viewer, view } = await open();
  view.resize(80, 24);
  expect(viewer.text).toBe('\x1bc🚀\x1b[2Cready');
});

// In the first case the cursor stands behind a prompt, so the new shell's first output is dropped
// whole. In the second it is at a line start, so only what follows the last line break is kept. In
// the third the full-screen program must be left first, which brings back the normal screen with
// its cursor at a line start.
test.each([
  ['/ # ', '/ # '],
  ['/ # exit\r\n', '/ # exit\r\n/ # '],
  ['/ # vi\r\n\x1b[?1049h\x1b[?25l\x1b[?1h\x1b[?1000h~ file', '/ # vi\r\n/ # '],
])('a shell that follows one that ended with %j only adds a missing prompt', async (end, shown) => {
  const { programs, open } = createTerminals();
  const first = await open();
  await programs[0]?.onData(end);
  programs[0]?.onEnd();
  await eventually(() => expect(first.viewer.onEnd).toHaveBeenCalledOnce());
  const { viewer, view } = await open();
  await programs[1]?.onData('Welcome\r\n/ # ');
  view.resize(80, 24);
  expect(viewer.text).toBe(`\x1bc${shown}`);
});

test('quitting ends what runs, but waits only briefly for an engine that is frozen', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { terminals, process, open } = createTerminals();
  await open();
  process.end.mockReturnValue(new Promise(() => {}));
  // Switched on only after the terminal is open but before quitting, so that the timeout of 2000
  // ms runs on the fake clock. Advancing by 2100 passes it.
  vi.useFakeTimers();
  const quitting = terminals.asyncDispose();
  await vi.advanceTimersByTimeAsync(2100);
  await quitting;
  vi.useRealTimers();
  expect(process.end).toHaveBeenCalledOnce();
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});
