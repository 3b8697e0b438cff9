/*
 * Turns a parsed kubeconfig into plain descriptions of its contexts and clusters, in the order of
 * the file. Certificates, proxy and login settings of a cluster stay behind.
 */
import type { KubernetesCluster, KubernetesContext } from '@velkor-desktop/core-api/kubernetes-context';
import type { Kubeconfig } from './Kubeconfig.ts';

/** The clusters, without what is needed to connect to them. */
export function describeClusters({ clusters }: Kubeconfig): KubernetesCluster[] {
  return clusters.map(({ name, server, skipTLSVerify, tlsServerName }) => ({
    name,
    server,
    skipTLSVerify,
    tlsServerName,
  }));
}

export function describeContexts(kubeconfig: Kubeconfig): KubernetesContext[] {
  const clusters = describeClusters(kubeconfig);
  return kubeconfig.contexts.map(context => {
    // The first cluster of that name wins. A context that names a missing cluster stays in the
    // list, without clusterInfo.
    const clusterInfo = clusters.find(({ name }) => name === context.cluster);
    return {
      ...context,
      currentContext: context.name === kubeconfig.currentContext,
      ...(clusterInfo && { clusterInfo }),
    };
  });
}
