/*
 * Sends a request for a pod's log through the whole path from the page to a test cluster, and
 * watches the messages that come back. The request is answered first, and the end of the log is
 * told later in a message of its own, once the token is cancelled.
 */
import { kubernetes } from '@velkor-desktop/core-api/bridge/kubernetes';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, test } from 'vitest';
import { PageRequests } from '../ipc/PageRequests.ts';
import { PageStreams } from '../ipc/PageStreams.ts';
import { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import { createTestKubernetesClient } from '../testing/cluster/createTestKubernetesClient.ts';
import { handleKubernetesRequests } from './handleKubernetesRequests.ts';

test('the page hears of the end of a log that it has cancelled, and can forget who read it', async () => {
  const { client, clusters } = await createTestKubernetesClient({ a: {} });
  // The container counts as running, so its log has no end of its own yet.
  clusters.a.put({
    apiVersion: 'v1',
    kind: 'Pod',
    metadata: { name: 'web' },
    spec: { containers: [{ name: 'main', image: 'one' }] },
    status: { containerStatuses: [{ name: 'main', state: { running: {} } }] },
  });
  const shell = new RecordingShell();
  const page = shell.windows.create({}).webContents;
  const tokens = new CancellationTokenRegistry();
  const requests = new PageRequests(shell.messages, () => true);
  const streams = new PageStreams(requests, (...message) => page.send(...message));
  handleKubernetesRequests(requests, client, tokens, streams);

  const tokenId = tokens.createCancellationTokenSource();
  const scope = { contextName: 'a', namespace: 'default' };
  const channel = kubernetes.channel('kubernetesReadPodLog');
  // The 0 is the caller's id, by which the page knows its messages again.
  expect(await shell.messages.invoke(page, channel, 'web', 'main', scope, 0, tokenId)).toEqual({});
  const end = [kubernetes.replyChannel('kubernetesReadPodLog', 'onEnd'), 0];
  // The answer alone must not count as the end.
  expect(page.sent).not.toContainEqual(end);
  tokens.getCancellationTokenSource(tokenId)?.cancel();
  await eventually(() => expect(page.sent).toContainEqual(end));
});
