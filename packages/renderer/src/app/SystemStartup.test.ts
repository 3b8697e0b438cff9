/*
 * Runs the startup on fake timers against a bridge whose answers each test chooses. What counts is
 * the list of events heard on a plain EventTarget, since repeated or absent announcements would
 * show there. Readiness can come from the answer or from the announced event; the start of the
 * extensions is learned by asking every 100 ms.
 */
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SystemStartup } from './SystemStartup.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** The page's side of a start, and the events that the page hears. */
function setUp(answers: { ready: () => Promise<boolean>; started?: () => Promise<boolean> }) {
  let announce: (data: string) => void = () => {};
  const page = new EventTarget();
  const heard: string[] = [];
  for (const name of ['system-ready', 'extensions-already-started']) {
    page.addEventListener(name, () => heard.push(name));
  }
  const started = vi.fn(answers.started ?? (async () => false));
  const startup = new SystemStartup(
    {
      extensionSystemIsReady: answers.ready,
      extensionSystemIsExtensionsStarted: started,
      events: {
        receive: (_name: string, listener: (data: never) => void) => {
          // The listener's parameter is typed as never, so it is called through Reflect.apply,
          // which takes any argument.
          announce = data => Reflect.apply(listener, undefined, [data]);
          return { dispose: () => {} };
        },
      },
    },
    page,
  );
  // The variable is read at the time of the call, so this reaches whichever listener was
  // registered last.
  return { startup, heard, started, announce: (data: string) => announce(data) };
}

test('a page that is reloaded late learns of everything by asking', async () => {
  const { startup, heard, started } = setUp({ ready: async () => true, started: async () => true });
  await startup.start();
  expect(get(startup.ready)).toBe(true);
  await vi.advanceTimersByTimeAsync(500);
  expect(heard).toEqual(['system-ready', 'extensions-already-started']);
  // The first question after 100 ms is answered with true and ends the polling; four more would
  // follow within these 500 ms otherwise. It also stops the timer that announces extensions after
  // 2000 ms.
  expect(started).toHaveBeenCalledTimes(1);
});

test('an early page waits for the event, and no answer takes readiness back', async () => {
  let answer: (ready: boolean) => void = () => {};
  const { startup, heard, announce } = setUp({ ready: () => new Promise(resolve => (answer = resolve)) });
  // Waiting here would never end, as the answer is given only further down.
  void startup.start();
  const action = vi.fn();
  startup.whenReady(action);
  announce('false');
  expect(get(startup.ready)).toBe(false);
  announce('true');
  // The answer is older than the event and says the opposite. Readiness must stay, and the action
  // must not run twice.
  answer(false);
  // Moving the clock by nothing lets pending promises finish without a first question about the
  // extensions.
  await vi.advanceTimersByTimeAsync(0);
  expect(get(startup.ready)).toBe(true);
  expect(heard).toEqual(['system-ready']);
  expect(action).toHaveBeenCalledTimes(1);
});

test('the page goes on asking for the extensions through failures and slow answers, and hears of them once', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The question at 100 ms fails, the one at 200 ms is answered only at 450 ms, and the one at 300
  // ms succeeds at once and stops the polling. When the slow answer comes it is also true, but
  // must not be announced again.
  const answers = [
    () => Promise.reject(new Error('no handler')),
    () => new Promise<boolean>(resolve => setTimeout(resolve, 250, true)),
    async () => true,
  ];
  const { startup, heard, started } = setUp({
    ready: () => Promise.reject(new Error('no handler')),
    started: () => (answers.shift() ?? (async () => true))(),
  });
  // Start resolves although its own question fails, and the polling begins all the same.
  await startup.start();
  await vi.advanceTimersByTimeAsync(1000);
  expect(heard).toEqual(['extensions-already-started']);
  expect(started).toHaveBeenCalledTimes(3);
  expect(errors.mock.calls.map(([text]) => text)).toEqual([
    'Unable to check if system is ready',
    'Unable to check if extensions are started',
  ]);
});

test('an extension that takes long does not keep the page waiting', async () => {
  let isStarted = false;
  const { startup, heard } = setUp({ ready: async () => true, started: async () => isStarted });
  await startup.start();
  // The questions so far were answered with false; the second event comes from the patience of
  // 2000 ms running out.
  await vi.advanceTimersByTimeAsync(2000);
  expect(heard).toEqual(['system-ready', 'extensions-already-started']);
  isStarted = true;
  // The next question, 100 ms later, gets true and announces once more. After that the polling has
  // ended, so the remaining time adds nothing.
  await vi.advanceTimersByTimeAsync(5000);
  expect(heard).toEqual(['system-ready', 'extensions-already-started', 'extensions-already-started']);
});
