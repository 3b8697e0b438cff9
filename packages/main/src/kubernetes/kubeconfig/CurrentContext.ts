import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { ClusterClient } from '../client/ClusterClient.ts';
import type { ClusterClients } from '../client/ClusterClients.ts';
import { Kubeconfig } from './Kubeconfig.ts';

/** Where something is done: the cluster as the current user sees it, and a namespace. */
export interface Place {
  readonly client: ClusterClient;
  readonly namespace: string;
}

/** Knows the cluster and the namespace in which the user works. */
export class CurrentContext {
  #kubeconfig = Kubeconfig.empty;
  #namespace: string | undefined;
  readonly #onDidLeave = new EventEmitter();
  /** Another context, another way to its cluster or another namespace is current: what belongs to the former one ends. */
  readonly onDidLeave = this.#onDidLeave.event;

  constructor(private readonly clients: ClusterClients) {}

  get kubeconfig(): Kubeconfig {
    return this.#kubeconfig;
  }

  get name(): string | undefined {
    return this.#kubeconfig.currentContext || undefined;
  }

  get namespace(): string | undefined {
    return this.#namespace;
  }

  /** Follows the kubeconfig. A namespace that the user has chosen stays for as long as the context does. */
  take(kubeconfig: Kubeconfig): void {
    const former = describeCurrent(this.#kubeconfig);
    this.#kubeconfig = kubeconfig;
    if (describeCurrent(kubeconfig) === former) return;
    const context = kubeconfig.findContext(kubeconfig.currentContext);
    this.#namespace = context && (context.namespace ?? 'default');
    this.#onDidLeave.fire();
  }

  setNamespace(namespace: string): void {
    if (namespace === this.#namespace) return;
    this.#namespace = namespace;
    this.#onDidLeave.fire();
  }

  /** Leads to what was shown there, and fails when the user has gone elsewhere since. */
  find({ contextName, namespace }: KubernetesScope): Place {
    const place = this.get();
    if (contextName !== this.name) {
      throw new Error(
        `This was shown in the context "${contextName}", but now "${this.name}" is the current one.`,
      );
    }
    if (namespace !== place.namespace) {
      throw new Error(
        `This was shown in the namespace "${namespace}", but now "${place.namespace}" is the current one.`,
      );
    }
    return place;
  }

  get(): Place {
    if (this.#namespace === undefined) throw new Error('no active namespace');
    return { client: this.clients.get(this.#kubeconfig), namespace: this.#namespace };
  }
}

/** All that makes up the current context. */
function describeCurrent({ contexts, clusters, users, currentContext }: Kubeconfig): string {
  const context = contexts.find(({ name }) => name === currentContext);
  const cluster = clusters.find(({ name }) => name === context?.cluster);
  const user = users.find(({ name }) => name === context?.user);
  return JSON.stringify([currentContext, context, cluster, user]);
}
