/*
 * Connects the channels of each engine area to the registry that does the work. Containers and
 * images have handlers of their own; pods, volumes, networks, secrets and manifests are answered
 * from their part of the registry, with a few operations replaced here. The replacements treat the
 * removal of something already gone as done, and run the playing of Kubernetes files as a
 * cancellable task.
 */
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
import { unlessGone } from './client/unlessGone.ts';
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
    // When somebody else removed the pod first, the page gets a plain success; other failures,
    // such as a pod in use, still reach it.
    removePod: (...pod) => unlessGone(registry.pods.removePod(...pod)),
    playKube: (source, connection, { cancellableTokenId, ...options }) => {
      // The token id is taken out of the options here, since it means something only to the
      // registry of tokens; the engine gets an abort signal instead.
      const { signal, taskOptions } = cancellableBy(services.cancellationTokenRegistry, cancellableTokenId);
      // The signal goes to the engine call, which it aborts, and also to the task.
      return runAsTask(services.taskManager, {
        title: 'Velkor Play Kube',
        ...taskOptions,
        // The signal comes after the spread, so nothing in the page's options can replace it.
        run: () => registry.kube.playKube(source, connection, { ...options, abortSignal: signal }),
        describe: messageOf,
        signal,
      });
    },
  } satisfies Partial<HandlersOf<typeof pods>>);
  // As with the others below, satisfies checks the replaced operation against the area's own
  // signature, while Partial allows the rest to be left out.
  requests.answer(volumes, registry.volumes, {
    removeVolume: (...volume) => unlessGone(registry.volumes.removeVolume(...volume)),
  } satisfies Partial<HandlersOf<typeof volumes>>);
  requests.answer(networks, registry.networks, {
    removeNetwork: (...network) => unlessGone(registry.networks.removeNetwork(...network)),
  } satisfies Partial<HandlersOf<typeof networks>>);
  requests.answer(engineSecrets, registry.secrets, {
    removeSecret: (...secret) => unlessGone(registry.secrets.removeSecret(...secret)),
  } satisfies Partial<HandlersOf<typeof engineSecrets>>);
  requests.answer(manifests, registry.manifests, {
    removeManifest: (...manifest) => unlessGone(registry.manifests.removeManifest(...manifest)),
  } satisfies Partial<HandlersOf<typeof manifests>>);
}
