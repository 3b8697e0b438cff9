/*
 * Checks that the event bus doesn't keep a closed screen alive. Two linked worlds over one event
 * target play the bridge and the page.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { linkWorlds } from '@velkor-desktop/shell/bridge/linkWorlds';
import { expect, test } from 'vitest';
import { buildApiSender } from './buildApiSender.ts';

setFlagsFromString('--expose-gc');
/**
 * Only a context created after the flag is set has `gc` among its globals.
 */
const collectGarbage: () => void = runInNewContext('gc');

test('a closed screen is free, though it holds the subscription whose listener holds the screen', async () => {
  const element = new EventTarget();
  const events = buildApiSender();
  linkWorlds(element, { incoming: 'bridge', outgoing: 'page' }, listener => {
    if (typeof listener !== 'function') throw new TypeError('No listener');
    return events.receive('changed', data => listener(data)).dispose;
  });
  const bridge = linkWorlds(element, { incoming: 'page', outgoing: 'bridge' }, () => undefined);

  // A function of its own, so that no variable of the test holds the screen; only the weak
  // reference gets out.
  const visitScreen = (): WeakRef<object> => {
    const screen: { heard: unknown[]; dispose?: unknown } = { heard: [] };
    screen.dispose = bridge.call((data: unknown) => void screen.heard.push(data));
    events.send('changed', 1);
    if (typeof screen.dispose === 'function') screen.dispose();
    events.send('changed', 2);
    expect(screen.heard.join()).toBe('1');
    return new WeakRef(screen);
  };
  const screen = visitScreen();
  await expect
    .poll(async () => {
      // Reading a `WeakRef` keeps its target alive until the current job ends, so each attempt
      // starts in a new turn.
      await nextTurn();
      collectGarbage();
      return screen.deref() === undefined;
    })
    .toBe(true);
});
