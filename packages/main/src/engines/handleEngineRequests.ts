import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { engineSecrets } from '@velkor-desktop/core-api/bridge/engineSecrets';
import { manifests } from '@velkor-desktop/core-api/bridge/manifests';
import { networks } from '@velkor-desktop/core-api/bridge/networks';
import { pods } from '@velkor-desktop/core-api/bridge/pods';
import { volumes } from '@velkor-desktop/core-api/bridge/volumes';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { PageStreams } from '../ipc/PageStreams.ts';
import { cancellableBy } from '../tasks/cancellableBy.ts';
import { runAsTask } from '../tasks/runAsTask.ts';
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
  requests.answer(pods, registry.pods, {
    playKube: (source, connection, { cancellableTokenId, ...options }) => {
      const { signal, taskOptions } = cancellableBy(services.cancellationTokenRegistry, cancellableTokenId);
      return runAsTask(services.taskManager, {
        title: 'Velkor Play Kube',
        ...taskOptions,
        run: () => registry.kube.playKube(source, connection, { ...options, abortSignal: signal }),
        describe: messageOf,
        signal,
      });
    },
  } satisfies Partial<HandlersOf<typeof pods>>);
  requests.answer(volumes, registry.volumes);
  requests.answer(networks, registry.networks);
  requests.answer(engineSecrets, registry.secrets);
  requests.answer(manifests, registry.manifests);
}
