import { images } from '@velkor-desktop/core-api/bridge/images';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { PageStreams } from '../../ipc/PageStreams.ts';
import { unite } from '../../ipc/unite.ts';
import { createAbortControllerOnCancellationToken } from '../../tasks/createAbortControllerOnCancellationToken.ts';
import type { ContainerProviderRegistry } from '../ContainerProviderRegistry.ts';
import type { PageServices } from '../PageServices.ts';
import { pullInTask } from './pullInTask.ts';

/** Answers the page's requests about images. */
export function handleImageRequests(
  requests: PageRequests,
  registry: Pick<ContainerProviderRegistry, 'images' | 'imageListings'>,
  { taskManager, cancellationTokenRegistry }: PageServices,
  streams: PageStreams,
): void {
  requests.answerSome(images, unite(registry.images, registry.imageListings), {
    pullImage: (connection, name, callerId, platform, cancellationTokenSourceId) => {
      const page = streams.open(images, 'pullImage', callerId);
      const abortController = createAbortControllerOnCancellationToken(
        cancellationTokenRegistry,
        cancellationTokenSourceId,
      );
      return pullInTask(
        taskManager,
        name,
        { cancellable: cancellationTokenSourceId !== undefined, cancellationTokenSourceId },
        () =>
          registry.images.pullImage(
            connection,
            name,
            progress => page.send('onData', progress),
            platform,
            abortController,
          ),
        abortController?.signal,
      );
    },
  });
}
