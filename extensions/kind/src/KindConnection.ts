/*
 * Starts, stops and deletes one Kind cluster and remembers how the last operation failed. Starting
 * and stopping address each node's container through the engine, while deleting runs the kind
 * program. All three pass through #run(), which sets or clears the error. The cluster field can be
 * replaced from outside at any time, so status and endpoint read it on each use instead of keeping
 * a copy.
 */
import {
  containerEngine,
  type KubernetesProviderConnection,
  kubernetes,
  type LifecycleContext,
  type Logger,
  type ProviderConnectionStatus,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { KindCli } from './KindCli.ts';
import type { KindCluster } from './KindCluster.ts';

/** A cluster as the application shows it. The user starts, stops and deletes it there. */
export class KindConnection implements KubernetesProviderConnection {
  error: string | undefined;
  /**
   * Stays true from the request for the log to its end event, lest a start and a later stop print
   * each line twice.
   */
  #isLogFollowed = false;

  readonly lifecycle = {
    start: (context?: LifecycleContext, logger?: Logger) =>
      this.#run(async () => {
        const { engineId, nodes } = this.cluster;
        // Rejects at the first node that fails, without calling off the others.
        await Promise.all(nodes.map(id => containerEngine.startContainer(engineId, id)));
        await this.#followLog(context, logger);
      }),
    stop: (context?: LifecycleContext, logger?: Logger) =>
      this.#run(async () => {
        // Comes before the stop, so that what the control plane prints while shutting down is
        // shown too.
        await this.#followLog(context, logger);
        const { engineId, nodes } = this.cluster;
        await Promise.all(nodes.map(id => containerEngine.stopContainer(engineId, id)));
      }),
    delete: (logger?: Logger) =>
      this.#run(() => {
        const kubeconfig = kubernetes.getKubeconfig().fsPath;
        // Names the application's kubeconfig, since kind removes the cluster's entry from that
        // file.
        const args = ['delete', 'cluster', '--name', this.cluster.name, '--kubeconfig', kubeconfig];
        return this.cli.runFor(this.cluster, args, { logger });
      }),
  };

  constructor(
    readonly name: string,
    /** As it was found last. */
    public cluster: KindCluster,
    private readonly cli: Pick<KindCli, 'runFor'>,
  ) {}

  readonly status = (): ProviderConnectionStatus => this.cluster.status;

  get endpoint(): { apiURL: string } {
    return { apiURL: `https://localhost:${this.cluster.apiPort}` };
  }

  async #run(operation: () => Promise<void>): Promise<void> {
    try {
      await operation();
      this.error = undefined;
    } catch (error: unknown) {
      this.error = messageOf(error);
      console.error(`The operation on the kind cluster ${this.name} has failed`, error);
      // Thrown on, so that the caller learns of the failure as well.
      throw error;
    }
  }

  /** Shows what the control plane prints, until it stops. */
  async #followLog(context: LifecycleContext | undefined, logger: Logger | undefined): Promise<void> {
    const { engineId, nodes } = this.cluster;
    const [controlPlane] = nodes;
    if (this.#isLogFollowed || !controlPlane) return;
    // Set before the await, so that a call made meanwhile returns above.
    this.#isLogFollowed = true;
    await containerEngine.logsContainer(engineId, controlPlane, (event, text) => {
      if (event === 'end') this.#isLogFollowed = false;
      if (event !== 'data' || !text) return;
      context?.log.log(text);
      logger?.log(text);
    });
  }
}
