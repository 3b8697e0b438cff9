import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ClusterClient } from '../client/ClusterClient.ts';
import { OidcLogins } from '../client/OidcLogins.ts';
import { ResourcePaths } from '../resources/ResourcePaths.ts';
import { reviewAccess } from './reviewAccess.ts';

test('a cluster that says nothing about rights is not waited for as long as for a change', async () => {
  const ask = vi.fn();
  const server = createServer(ask);
  await new Promise<void>(resolve => server.listen(0, 'localhost', resolve));
  const url = `http://localhost:${(server.address() as AddressInfo).port}`;
  const client = new ClusterClient(
    { name: 'c', server: url, skipTLSVerify: false },
    { name: 'u' },
    { getEnvironment: () => ({}), signal: new AbortController().signal },
    new OidcLogins(),
  );
  onTestFinished(() => {
    client.disconnect();
    server.closeAllConnections();
    server.close();
  });
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { signal } = new AbortController();
  const review = reviewAccess(new ResourcePaths('routes.example'), ['pods'], {
    client,
    namespace: 'default',
    signal,
  });
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2));
  vi.advanceTimersByTime(30_000);
  await expect(review).resolves.toMatchObject([{ resource: 'pods', permitted: true }]);
});
