/*
 * Ties the page's generator requests to the registry itself: its methods are the handlers, so
 * their names and arguments must fit the bridge.
 */
import { kubernetesGenerators } from '@velkor-desktop/core-api/bridge/kubernetesGenerators';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { KubernetesGeneratorRegistry } from './KubernetesGeneratorRegistry.ts';

/** Answers the page's requests for Kubernetes YAML. */
export function handleKubernetesGeneratorRequests(
  requests: PageRequests,
  registry: KubernetesGeneratorRegistry,
): void {
  requests.answer(kubernetesGenerators, registry);
}
