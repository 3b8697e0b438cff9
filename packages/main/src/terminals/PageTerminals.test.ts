/*
 * Follows terminals through the ways they can leave a page: the program ends, the page closes one,
 * or the whole page goes away. Plain strings stand for terminals, and `left` records those handed
 * back to the owner.
 */
import { expect, test, vi } from 'vitest';
import { PageTerminals } from './PageTerminals.ts';
import type { TerminalListener } from './TerminalListener.ts';

test('a terminal that serves only its page is left with that, unless it has ended', async () => {
  const left: string[] = [];
  const terminals = new PageTerminals<string>(terminal => left.push(terminal));
  const send = vi.fn(async () => {});
  const page = new AbortController();
  const listeners: TerminalListener[] = [];
  const open = (callerId: number, terminal: Promise<string> | string): Promise<number> =>
    terminals.open(callerId, { send, signal: page.signal }, listener => {
      listeners.push(listener);
      return terminal;
    });
  await Promise.all([open(1, 'running'), open(2, 'ended'), open(3, 'closed')]);
  listeners[1]?.onEnd();
  expect([1, 2, 3].map(callerId => terminals.find(callerId))).toEqual(['running', undefined, 'closed']);
  terminals.close(3);
  expect(left).toEqual(['closed']);
  // One call comes from the program that ended, the other from closing the third terminal, whose
  // page is told of an end as well.
  expect(send.mock.calls).toEqual([['onEnd'], ['onEnd']]);
  const late = Promise.withResolvers<string>();
  const opening = open(4, late.promise);
  // Aborts while the fourth terminal is still being opened. The first is left at once through its
  // abort listener; the late one is left when it arrives, because the signal is checked after the
  // wait.
  page.abort();
  late.resolve('late');
  await opening;
  expect(left).toEqual(['closed', 'running', 'late']);
  expect(terminals.find(1)).toBeUndefined();
});
