import type { Cluster } from '@kubernetes/client-node';
import type { Kubeconfig, KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';
import { ClusterClient } from './ClusterClient.ts';
import { ClusterError } from './ClusterError.ts';
import { OidcLogins } from './OidcLogins.ts';

type Way = [cluster: Cluster, user: KubeconfigUser];

/**
 * The clients of all clusters in use. One whose cluster and user stay the same outlives a change of the kubeconfig, with its
 * connections and its login.
 */
export class ClusterClients {
  readonly #clients = new Map<string, ClusterClient>();
  readonly #oidcLogins = new OidcLogins();
  /** The kubeconfig needs the new tokens: the former ones may be worth nothing any more. */
  readonly onDidRenewLogin = this.#oidcLogins.onDidRenew;

  /** Takes the environment of programs that log in. */
  constructor(private readonly environment: Readonly<Record<string, string>> = {}) {}

  /** The client for a context: the current one unless another is named. */
  get(kubeconfig: Kubeconfig, contextName = kubeconfig.currentContext): ClusterClient {
    const way = findWay(kubeconfig, contextName);
    if (!way) throw new ClusterError(explainLack(kubeconfig, contextName));
    const key = JSON.stringify(way);
    const client = this.#clients.get(key) ?? new ClusterClient(...way, this.environment, this.#oidcLogins);
    this.#clients.set(key, client);
    return client;
  }

  /** Forgets those that no context of the kubeconfig needs. What they are doing at the moment comes to its end. */
  retain(kubeconfig: Kubeconfig): void {
    const kept = new Set(kubeconfig.contexts.map(({ name }) => JSON.stringify(findWay(kubeconfig, name))));
    for (const key of this.#clients.keys()) if (!kept.has(key)) this.#clients.delete(key);
  }

  dispose(): void {
    for (const client of this.#clients.values()) client.disconnect();
    this.#clients.clear();
  }
}

/** Nothing when the kubeconfig lacks a part of it. */
function findWay(kubeconfig: Kubeconfig, contextName: string): Way | undefined {
  const context = kubeconfig.findContext(contextName);
  const cluster = kubeconfig.clusters.find(({ name }) => name === context?.cluster);
  if (!context || !cluster || !URL.canParse(cluster.server)) return undefined;
  return [cluster, kubeconfig.users.find(({ name }) => name === context.user) ?? { name: context.user }];
}

function explainLack(kubeconfig: Kubeconfig, contextName: string): string {
  if (!contextName) return 'No Kubernetes context is current.';
  const context = kubeconfig.findContext(contextName);
  if (!context) return `The kubeconfig has no context "${contextName}".`;
  return `The kubeconfig has no cluster "${context.cluster}" with a valid address for the context "${contextName}".`;
}
