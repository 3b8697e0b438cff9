/*
 * Sends requests the way a page does, through a recording shell's messages, and follows them to a
 * checker. The image comes from a test engine, reached over its socket, so its details pass
 * through the real listings. The registries of checkers, files and tokens are the real ones too;
 * the checker itself is a mock that cancels its own request while it runs.
 */
import type { ImageCheckerProvider } from '@velkor-desktop/api';
import { imageCheckers } from '@velkor-desktop/core-api/bridge/imageCheckers';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { afterAll, expect, test, vi } from 'vitest';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { ImageCheckerRegistry } from '../imageCheckers/ImageCheckerRegistry.ts';
import { PageRequests } from '../ipc/PageRequests.ts';
import { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import { createTestContainerRegistry } from '../testing/createTestContainerRegistry.ts';
import { handleImageInspectionRequests } from './handleImageInspectionRequests.ts';
import { ImageFilesRegistry } from './ImageFilesRegistry.ts';

/**
 * Started once for the whole file, before the test is declared, and stopped after it.
 */
const docker = await startDockerEngine();
afterAll(() => docker.dispose());
vi.spyOn(console, 'log').mockReturnValue();

test('a checker gets the image that the page names, and hears when the page cancels', async () => {
  const { registry, configurationRegistry, apiSender, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  const checkers = new ImageCheckerRegistry(apiSender);
  const files = new ImageFilesRegistry(apiSender, configurationRegistry, new ContextRegistry(apiSender));
  const tokens = new CancellationTokenRegistry();
  const shell = new RecordingShell();
  const requests = new PageRequests(shell.messages, () => true);
  // Must come before the first request, as it sets up the answers for both checkers and files.
  handleImageInspectionRequests(requests, { checkers, files }, registry.imageListings, tokens);

  // It cancels by the id that the page would use, then looks at the token it was given. The status
  // `failed` therefore proves that both lead to the same source.
  const check = vi.fn<ImageCheckerProvider['check']>(async (_image, token) => {
    // `tokenId` is declared further down; that works because the checker runs only after a request
    // has been sent.
    tokens.getCancellationTokenSource(tokenId)?.cancel();
    const status = token?.isCancellationRequested ? 'failed' : 'success';
    return { checks: [{ name: 'cancelled', status }] };
  });
  checkers.registerImageCheckerProvider({ id: 'acme.scan', label: 'Scan' }, { check });
  const tokenId = tokens.createCancellationTokenSource();
  const page = shell.windows.create({}).webContents;
  const ask = (...args: unknown[]) =>
    shell.messages.invoke(page, imageCheckers.channel('imageCheck'), ...args);

  // The listing is asked by the image's full id, so the id is first read from the engine by name.
  const { Id } = await registry.images.getImageInspect('test.docker', 'busybox');
  // An answer arrives wrapped in `result`; a failure arrives in `error`, as below, instead of
  // rejecting.
  expect(await ask('acme.scan-0', 'test.docker', Id, tokenId)).toEqual({
    result: { checks: [{ name: 'cancelled', status: 'failed' }] },
  });
  expect(check.mock.calls[0]?.[0]).toMatchObject({ Id, RepoTags: ['busybox:latest'] });
  // No token id is passed here, since a request needn't be cancellable. The lookup of the image
  // fails before the checker is called.
  expect(await ask('acme.scan-0', 'test.docker', 'none')).toMatchObject({
    error: { message: 'Image none not found on engine test.docker' },
  });
});
