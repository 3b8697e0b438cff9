import type { Logger } from '@velkor-desktop/api';
import type { ClusterAccess } from './ClusterAccess.ts';
import { KindClusterWatcher } from './KindClusterWatcher.ts';

/** In the order in which a cluster starts them. */
const SYSTEM_PODS = [
  ['component=kube-scheduler', 'Scheduler ready'],
  ['component=kube-controller-manager', 'Controller manager ready'],
  ['k8s-app=kube-dns', 'CoreDNS ready'],
] as const;

/** Waits until a new cluster can run what the user brings. */
export async function waitForCoreDNSReady(cluster: ClusterAccess, logger?: Logger): Promise<void> {
  const watcher = new KindClusterWatcher(cluster);
  try {
    await watcher.waitForNodesReady();
    logger?.log('Nodes ready');
    for (const [selector, message] of SYSTEM_PODS) {
      await watcher.waitForSystemPodsReady(selector);
      logger?.log(message);
    }
    logger?.log('All cluster components ready');
  } catch (error: unknown) {
    throw new Error(`Cluster not ready: ${error}`, { cause: error });
  }
}
