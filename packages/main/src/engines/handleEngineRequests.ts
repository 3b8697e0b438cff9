import { engineSecrets } from '@velkor-desktop/core-api/bridge/engineSecrets';
import { networks } from '@velkor-desktop/core-api/bridge/networks';
import { pods } from '@velkor-desktop/core-api/bridge/pods';
import { volumes } from '@velkor-desktop/core-api/bridge/volumes';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { PageStreams } from '../ipc/PageStreams.ts';
import type { ContainerProviderRegistry } from './ContainerProviderRegistry.ts';
import { handleContainerRequests } from './containers/handleContainerRequests.ts';
import { handleImageRequests } from './images/handleImageRequests.ts';
import type { PageServices } from './PageServices.ts';

/** Answers the page's requests about engines. */
export function handleEngineRequests(
  requests: PageRequests,
  registry: ContainerProviderRegistry,
  services: PageServices,
  streams: PageStreams,
): void {
  handleContainerRequests(requests, registry, services, streams);
  handleImageRequests(requests, registry, services, streams);
  requests.answerSome(pods, registry.pods);
  requests.answerSome(volumes, registry.volumes);
  requests.answerSome(networks, registry.networks);
  requests.answerSome(engineSecrets, registry.secrets);
}
