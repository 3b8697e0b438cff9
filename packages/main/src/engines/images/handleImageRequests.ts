import { images } from '@velkor-desktop/core-api/bridge/images';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { SendToPage } from '../../ipc/SendToPage.ts';
import { unite } from '../../ipc/unite.ts';
import type { ContainerProviderRegistry } from '../ContainerProviderRegistry.ts';
import type { PageServices } from '../PageServices.ts';
import { PagePulls } from './PagePulls.ts';

/** Answers the page's requests about images. */
export function handleImageRequests(
  requests: PageRequests,
  registry: Pick<ContainerProviderRegistry, 'images' | 'imageListings'>,
  { taskManager, cancellationTokenRegistry }: PageServices,
  send: SendToPage,
): void {
  const pulls = new PagePulls(send, registry.images, taskManager, cancellationTokenRegistry);
  requests.answerSome(images, unite(registry.images, registry.imageListings), { pullImage: pulls.open });
}
