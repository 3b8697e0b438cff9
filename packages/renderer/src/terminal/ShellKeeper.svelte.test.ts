/*
 * Plays both sides of a `ShellKeeper` on a fake clock: the container, through the callbacks
 * collected in `shells`, and the terminal, through what `setUp` returns. Opening a shell is
 * asynchronous, so a test calls `follow` and then `wait` before it relies on the shell. The
 * recorded calls and the number of shells show when the keeper opened another one and which shell
 * got the input.
 */
import '../testing/fakePage.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { containerShell } from '../containers/containerShell.ts';
import { page } from '../testing/fakePage.ts';
import { ShellKeeper } from './ShellKeeper.ts';

interface OpenShell {
  output(data: string): void;
  fail(error: string): void;
  end(): void;
}

const CONTAINER = { engineId: 'docker.default', id: 'web' };

/**
 * In the order of their opening, ended ones included. A refused opening adds none.
 */
let shells: OpenShell[];

beforeEach(() => {
  // Replaces `Date` as well, by which the keeper tells how long a shell has lived.
  vi.useFakeTimers();
  shells = [];
  page.answer({
    // `push` returns the new length, which serves as the id: `shells[0]` has the id 1.
    shellInContainer: async (_engineId, _id, output, fail, end) => shells.push({ output, fail, end }),
    shellInContainerSend: async () => {},
    shellInContainerResize: async () => {},
    shellInContainerDetach: async () => {},
  });
});
afterEach(() => {
  vi.useRealTimers();
});

function setUp() {
  const written: string[] = [];
  const listeners = new Set<(data: string) => void>();
  const shell = new ShellKeeper(containerShell(CONTAINER), {
    cols: 100,
    rows: 30,
    write: data => written.push(data),
    onData: listener => {
      listeners.add(listener);
      return { dispose: () => listeners.delete(listener) };
    },
  });
  const type = (data: string): void => {
    for (const listener of listeners) listener(data);
  };
  return { shell, written, type };
}

/**
 * Also lets promises settle, so `wait(0)` is enough for an opening to finish.
 */
const wait = (milliseconds: number): Promise<unknown> => vi.advanceTimersByTimeAsync(milliseconds);

test('a shell that the user leaves is followed by another, which alone gets what is typed', async () => {
  const { shell, written, type } = setUp();
  shell.follow(true);
  await wait(0);
  expect(window.shellInContainerResize).toHaveBeenCalledExactlyOnceWith(1, 100, 30);
  shells[0]?.output('/ # ');
  // Having been typed to, the shell may end within its first second and still count as one that
  // could run. The next opens without delay.
  type('exit\r');
  shells[0]?.end();
  await wait(0);
  expect(shells).toHaveLength(2);
  // Only the last shell may write, so this is dropped.
  shells[0]?.output('late');
  shells[1]?.output('/ # ');
  shells[1]?.output('ls');
  expect(written).toEqual(['/ # ', '/ # ', 'ls']);
  type('a');
  expect(vi.mocked(window.shellInContainerSend).mock.calls).toEqual([
    [1, 'exit\r'],
    [2, 'a'],
  ]);
});

test('what is typed while the shell opens is the first that it gets', async () => {
  const { shell, type } = setUp();
  shell.follow(true);
  // No id is known yet, so both letters are held back and then sent as one text.
  type('l');
  type('s');
  await wait(0);
  type('\r');
  expect(vi.mocked(window.shellInContainerSend).mock.calls).toEqual([
    [1, 'ls'],
    [1, '\r'],
  ]);
});

test('an image without a shell is asked again every two seconds, not at once and not for ever', async () => {
  const { shell, written } = setUp();
  shell.follow(true);
  await wait(0);
  for (let attempt = 0; attempt < 3; attempt++) {
    shells[attempt]?.output('no such file: sh');
    shells[attempt]?.end();
    // A shell that ends at once and untouched counts as a failure, and the next attempt comes 2000
    // ms later: not after 1999, but with the one that follows.
    await wait(1999);
    expect(shells).toHaveLength(attempt + 1);
    await wait(1);
  }
  expect(shells).toHaveLength(4);
  shells[3]?.end();
  await wait(2000);
  // Only remembers the reason. It is shown when the end brings the fifth failure in a row, with
  // its line break turned into one that returns to the first column.
  shells[4]?.fail('no memory\nTry later');
  shells[4]?.end();
  await wait(60_000);
  expect(shells).toHaveLength(5);
  expect(written.at(-1)).toContain('No shell can be opened here. no memory\r\nTry later');
  // A new start of the container sets the count of failures back, so a sixth shell is opened.
  shell.follow(false);
  shell.follow(true);
  await wait(0);
  expect(shells).toHaveLength(6);
});

test('a container that starts again gets one new shell, whenever the old one ends', async () => {
  const { shell } = setUp();
  shell.follow(true);
  await wait(5000);
  shell.follow(false);
  // The container is down, so the retry that this end sets off finds nothing to do.
  shells[0]?.end();
  await wait(5000);
  expect(shells).toHaveLength(1);
  shell.follow(true);
  await wait(5000);
  // A newer shell is open by now, so the end of the old one opens no third.
  shells[0]?.end();
  await wait(5000);
  expect(shells).toHaveLength(2);
});

test('a failed restart is tried again, and nothing after the tab is left', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { shell, written } = setUp();
  shell.follow(true);
  await wait(5000);
  // Refuses just the restart that follows at once. The one after the delay succeeds.
  vi.mocked(window.shellInContainer).mockRejectedValueOnce(new Error('not running'));
  shells[0]?.end();
  await wait(1999);
  expect(shells).toHaveLength(1);
  await wait(1);
  expect(shells).toHaveLength(2);

  await wait(5000);
  shell.dispose();
  shells[1]?.output('late');
  shells[1]?.output('later');
  shells[1]?.end();
  await wait(5000);
  expect(shells).toHaveLength(2);
  // The late output is dropped after `dispose`. The single refusal isn't explained either, as the
  // keeper still had the id of a former shell.
  expect(written).toEqual([]);
  // It goes on without this page.
  expect(vi.mocked(window.shellInContainerDetach).mock.calls).toEqual([[2]]);
  errors.mockRestore();
});

test('what is typed while no shell can be reached is not run by the next one', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { shell, type } = setUp();
  shell.follow(true);
  await wait(5000);
  vi.mocked(window.shellInContainer).mockRejectedValueOnce(new Error('not reachable'));
  shells[0]?.end();
  await wait(1000);
  // Halfway through the delay before the retry. The restart discards this text, and only what is
  // typed to the new shell is sent.
  type('rm -r *\r');
  await wait(1000);
  type('ls\r');
  expect(vi.mocked(window.shellInContainerSend).mock.calls).toEqual([[2, 'ls\r']]);
  shell.dispose();
  errors.mockRestore();
});

test('says why it is refused, and opens a shell as soon as it can', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { shell, written } = setUp();
  vi.mocked(window.shellInContainer).mockRejectedValue(new Error('no key'));
  shell.follow(true);
  await wait(0);
  const explanation = '\r\nNo shell can be opened here. no key\r\n';
  // There was no shell before, so the first refusal is explained at once.
  expect(written).toEqual([explanation]);
  await wait(30_000);
  // Refusals are retried without a limit, but the same reason is written only once.
  expect(written).toEqual([explanation]);
  vi.mocked(window.shellInContainer).mockResolvedValue(7);
  // The next retry is at most one delay away.
  await wait(2000);
  expect(shell.id).toBe(7);
  shell.dispose();
  errors.mockRestore();
});
