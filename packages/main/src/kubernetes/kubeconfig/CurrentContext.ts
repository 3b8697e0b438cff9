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
  readonly #onDidLeave = new EventEmitter<'context' | 'namespace'>();
  /** Another one is current. A context that leads to another cluster, or there as another user, is another one. */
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

  /** Which cluster is reached, and as whom. A new login of the same user changes nothing. */
  get way(): string {
    const { clusters, currentContext } = this.#kubeconfig;
    const context = this.#kubeconfig.findContext(currentContext);
    const server = clusters.find(({ name }) => name === context?.cluster)?.server;
    return JSON.stringify([context?.name, server, context?.user]);
  }

  /** Follows the kubeconfig. A namespace that the user has chosen stays for as long as the context does. */
  take(kubeconfig: Kubeconfig): void {
    const [former, context] = [this.#kubeconfig, kubeconfig].map(each =>
      each.findContext(each.currentContext),
    );
    const formerWay = this.way;
    this.#kubeconfig = kubeconfig;
    const isAnother = this.way !== formerWay;
    if (!isAnother && former?.namespace === context?.namespace) return;
    this.#namespace = context && (context.namespace ?? 'default');
    this.#onDidLeave.fire(isAnother ? 'context' : 'namespace');
  }

  setNamespace(namespace: string): void {
    if (!namespace) throw new Error('A namespace has a name.');
    if (namespace === this.#namespace) return;
    this.#namespace = namespace;
    this.#onDidLeave.fire('namespace');
  }

  /** Where the user does something, who may be asked to log in again. Fails when he has gone elsewhere since it was shown. */
  forUser(shown?: KubernetesScope): Place {
    const namespace = this.#check(shown);
    return { client: this.clients.forUser(this.#kubeconfig), namespace };
  }

  /** The same for what the application does by itself, without another login. After the next one the client is another. */
  forApplication(shown?: KubernetesScope): Place {
    const namespace = this.#check(shown);
    return { client: this.clients.forApplication(this.#kubeconfig), namespace };
  }

  #check({ contextName = this.name, namespace = this.#namespace }: Partial<KubernetesScope> = {}): string {
    if (this.#namespace === undefined) throw new Error('no active namespace');
    if (contextName !== this.name) {
      throw new Error(
        `This was shown in the context "${contextName}", but now "${this.name}" is the current one.`,
      );
    }
    if (namespace !== this.#namespace) {
      throw new Error(
        `This was shown in the namespace "${namespace}", but now "${this.#namespace}" is the current one.`,
      );
    }
    return this.#namespace;
  }
}
