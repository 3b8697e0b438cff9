import { kubernetes } from '@velkor-desktop/core-api/bridge/kubernetes';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { KubernetesClient } from './KubernetesClient.ts';

/** What is answered while no monitor runs, or by the one that has no such knowledge. */
const UNKNOWN = {
  generalState: { reachable: false, resources: { pods: 0, deployments: 0 } },
  troubleshooting: { healthCheckers: [], permissionCheckers: [], informers: [] },
};

/** Answers the page's requests about clusters. */
export function handleKubernetesRequests(requests: PageRequests, client: KubernetesClient): void {
  const { current, monitoring } = client;
  requests.answerSome(kubernetes, client, {
    getContexts: () => [...current.kubeconfig.contexts],
    getCurrentContextName: () => current.name,
    getCurrentNamespace: () => current.namespace,

    getContextsGeneralState: async () => (await monitoring.monitor?.getContextsGeneralState?.()) ?? {},
    getCurrentContextGeneralState: async () =>
      (await monitoring.monitor?.getCurrentContextGeneralState?.()) ?? UNKNOWN.generalState,
    registerGetCurrentContextResources: async name =>
      (await monitoring.monitor?.registerGetCurrentContextResources?.(name)) ?? [],
    unregisterGetCurrentContextResources: async name =>
      (await monitoring.monitor?.unregisterGetCurrentContextResources?.(name)) ?? [],
    refreshContextState: name => monitoring.monitor?.refreshContextState?.(name),
    getContextsPermissions: async () => (await monitoring.monitor?.getContextsPermissions?.()) ?? [],
    getResourcesCount: async () => (await monitoring.monitor?.getResourcesCount?.()) ?? [],
    getActiveResourcesCount: async () => (await monitoring.monitor?.getActiveResourcesCount?.()) ?? [],
    getResources: async (names, resource) =>
      (await monitoring.monitor?.getResources?.(names, resource)) ?? [],
    getTroubleshootingInformation: async () =>
      (await monitoring.monitor?.getTroubleshootingInformation?.()) ?? UNKNOWN.troubleshooting,
  });
}
