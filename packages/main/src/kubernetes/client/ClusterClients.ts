import type { Kubeconfig, KubeconfigCluster, KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';
import { ClusterClient } from './ClusterClient.ts';
import { ClusterError } from './ClusterError.ts';
import { OidcLogins } from './OidcLogins.ts';

type Way = [cluster: KubeconfigCluster, user: KubeconfigUser];

export interface ClusterClientsOptions {
  /** Of programs that log in. */
  getEnvironment?: () => Readonly<Record<string, string>>;
  /** The way to clusters for which the kubeconfig names no proxy. */
  findProxy?: (server: URL) => string | undefined;
}

/**
 * The clients of all clusters in use. One whose cluster and user stay the same outlives a change of the kubeconfig, with its
 * connections and its login.
 */
export class ClusterClients {
  readonly #clients = new Map<string, ClusterClient>();
  /** Ends the programs that log in. */
  readonly #end = new AbortController();
  readonly #oidcLogins = new OidcLogins();
  /** The kubeconfig needs the new tokens: the former ones may be worth nothing any more. */
  readonly onDidRenewLogin = this.#oidcLogins.onDidRenew;

  constructor(private readonly options: ClusterClientsOptions = {}) {}

  /** The client for a context, by default the current one, for what the user does: he may be asked to log in again. */
  forUser(kubeconfig: Kubeconfig, contextName?: string): ClusterClient {
    const client = this.forApplication(kubeconfig, contextName);
    client.allowLogin({ isWanted: true });
    return client;
  }

  /** The same for what the application does by itself. After a login has failed, that waits for the next one. */
  forApplication(kubeconfig: Kubeconfig, contextName = kubeconfig.currentContext): ClusterClient {
    const way = findWay(kubeconfig, contextName);
    if (!way) throw new ClusterError(explainLack(kubeconfig, contextName));
    const { getEnvironment = () => ({}), findProxy } = this.options;
    const [cluster, user] = way;
    const proxyUrl = cluster.proxyUrl || findProxy?.(new URL(cluster.server));
    const key = JSON.stringify(way);
    const known = this.#clients.get(key);
    if (known && known.proxyUrl === proxyUrl) return known;
    const programs = { getEnvironment, signal: this.#end.signal };
    const client = new ClusterClient({ ...cluster, proxyUrl }, user, programs, this.#oidcLogins);
    this.#clients.set(key, client);
    return client;
  }

  /** Forgets those that no context of the kubeconfig needs. What they are doing at the moment comes to its end. */
  retain(kubeconfig: Kubeconfig): void {
    const kept = new Set(kubeconfig.contexts.map(({ name }) => JSON.stringify(findWay(kubeconfig, name))));
    for (const key of this.#clients.keys()) if (!kept.has(key)) this.#clients.delete(key);
  }

  dispose(): void {
    this.#end.abort();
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
