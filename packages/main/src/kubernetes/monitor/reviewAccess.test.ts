/*
 * Checks how reviewAccess ends when a cluster takes its questions and stays silent: the resource
 * then counts as permitted. A real local server receives the requests, while the interval timers
 * are faked, so that the time limit passes at once.
 */
import { createServer } from 'node:http';
// Loaded on demand, it can take longer than a test waits on a busy machine.
import '@kubernetes/client-node';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ClusterClient } from '../client/ClusterClient.ts';
import { OidcLogins } from '../client/OidcLogins.ts';
import { ResourcePaths } from '../resources/ResourcePaths.ts';
import { reviewAccess } from './reviewAccess.ts';

test('a cluster that says nothing about rights is not waited for as long as for a change', async () => {
  const ask = vi.fn();
  const server = createServer(ask);
  const url = `http://localhost:${await listen(server)}`;
  const client = new ClusterClient(
    { name: 'c', server: url, skipTLSVerify: false },
    { name: 'u' },
    { getEnvironment: () => ({}), signal: new AbortController().signal },
    new OidcLogins(),
  );
  onTestFinished(() => client.disconnect());
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { signal } = new AbortController();
  const review = reviewAccess(new ResourcePaths('routes.example'), ['pods'], {
    client,
    namespace: 'default',
    signal,
  });
  // One of the two groups, namespaced or cluster-wide, is empty here, yet reviewAll asks about
  // everything in it too, which makes two requests. Both must have arrived before the clock moves.
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2));
  vi.advanceTimersByTime(30_000);
  await expect(review).resolves.toMatchObject([{ resource: 'pods', permitted: true }]);
});
