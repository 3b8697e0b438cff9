/*
 * Drives PageRequests with one page that the predicate accepts and one that it refuses. One-way
 * messages and invoked requests are refused differently, so both are tried: the former end in a
 * warning, the latter in an envelope with an error.
 */
import { PageMessageTable } from '@velkor-desktop/shell/PageMessageTable';
import { FakePage } from '@velkor-desktop/shell/testing/FakePage';
import { expect, test, vi } from 'vitest';
import { PageRequests } from './PageRequests.ts';

test('a page is neither answered nor heard where it may not ask', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const messages = new PageMessageTable();
  const [allowed, stranger] = [new FakePage(), new FakePage()];
  const requests = new PageRequests(messages, sender => sender === allowed);
  const heard = vi.fn();
  requests.ipcHandle('files:delete', (_sender, path) => `${path} is gone`);
  requests.onOneWayRequest('files:open', (_event, path) => heard(path));

  // The stranger sends first, so its message can't be missing below merely because it is still to
  // come.
  for (const page of [stranger, allowed]) messages.send(page, 'files:open', `of ${page.id}`);
  expect(heard.mock.calls).toEqual([[`of ${allowed.id}`]]);
  expect(warn).toHaveBeenCalledWith('A page sent files:open, which it may not');
  await expect(messages.invoke(allowed, 'files:delete', 'a')).resolves.toEqual({ result: 'a is gone' });
  await expect(messages.invoke(stranger, 'files:delete', 'a')).resolves.toHaveProperty('error');
  warn.mockRestore();
});
