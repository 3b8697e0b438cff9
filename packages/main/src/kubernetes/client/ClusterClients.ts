import type { Cluster } from '@kubernetes/client-node';
import type { Kubeconfig, KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';
import { ClusterClient } from './ClusterClient.ts';
import { ClusterError } from './ClusterError.ts';

/**
 * The clients of all clusters in use. One whose cluster and user stay the same outlives a change of the kubeconfig, with its
 * connections and its login.
 */
export class ClusterClients {
  readonly #clients = new Map<string, ClusterClient>();

  /** Takes the environment of programs that log in. */
  constructor(private readonly environment: Readonly<Record<string, string>> = {}) {}

  /** The client for a context: the current one unless another is named. */
  get(kubeconfig: Kubeconfig, contextName = kubeconfig.currentContext): ClusterClient {
    const parts = findParts(kubeconfig, contextName);
    const key = JSON.stringify(parts);
    const client = this.#clients.get(key) ?? new ClusterClient(...parts, this.environment);
    this.#clients.set(key, client);
    return client;
  }

  /** Gives up those that no context of the kubeconfig needs. */
  retain(kubeconfig: Kubeconfig): void {
    const kept = new Set(
      kubeconfig.contexts
        .filter(({ cluster }) => kubeconfig.clusters.some(({ name }) => name === cluster))
        .map(({ name }) => JSON.stringify(findParts(kubeconfig, name))),
    );
    for (const [key, client] of this.#clients) {
      if (kept.has(key)) continue;
      client.dispose();
      this.#clients.delete(key);
    }
  }

  dispose(): void {
    for (const client of this.#clients.values()) client.dispose();
    this.#clients.clear();
  }
}

function findParts(kubeconfig: Kubeconfig, contextName: string): [cluster: Cluster, user: KubeconfigUser] {
  const context = kubeconfig.findContext(contextName);
  if (!context) {
    throw new ClusterError(
      contextName ? `The kubeconfig has no context "${contextName}".` : 'No Kubernetes context is current.',
    );
  }
  const cluster = kubeconfig.clusters.find(({ name }) => name === context.cluster);
  if (!cluster) {
    throw new ClusterError(
      `The kubeconfig lacks the cluster "${context.cluster}" of the context "${contextName}".`,
    );
  }
  return [cluster, kubeconfig.users.find(({ name }) => name === context.user) ?? { name: context.user }];
}
