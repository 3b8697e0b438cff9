import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { ContextHealth, ResourceChanges } from '@velkor-desktop/core-api/kubernetes-monitoring';
import {
  type KubernetesResourceName,
  kubernetesResourceNames,
} from '@velkor-desktop/core-api/kubernetes-resources';
import { TooLargeError } from '@velkor-desktop/system/SizeLimit';
import type { ClusterClient } from '../client/ClusterClient.ts';
import type { ClusterClients } from '../client/ClusterClients.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { ClusterConnection, type ClusterConnectionOptions, type FoundCluster } from './ClusterConnection.ts';
import { explainFailure } from './explainFailure.ts';
import { ResourceInformer } from './ResourceInformer.ts';
import { RetryPause } from './RetryPause.ts';
import { relayChanges } from './relayChanges.ts';
import { type Access, reviewAccess } from './reviewAccess.ts';

export interface MonitoringOptions extends Pick<ClusterConnectionOptions, 'isCurrent' | 'longestSilence'> {
  clients: ClusterClients;
  paths: ResourcePaths;
  /** Asks first what the user may see; otherwise the cluster's refusals tell. */
  reviewsAccess: boolean;
}

const FORBIDDEN = 403;
const SERVER_ERROR = 500;

/** Nodes belong to no namespace, but what happens to them is noted in one. */
const NODES_NAMESPACE = 'default';

/** Much happens in a cluster of which only few pages tell. */
const RARELY_WANTED: readonly KubernetesResourceName[] = ['events'];
const ALWAYS_WANTED: readonly KubernetesResourceName[] = ['pods', 'deployments'];

/**
 * Watches one namespace of a context. While the cluster is lost, its objects stay as they were last known.
 */
export class MonitoredContext {
  readonly #options: MonitoringOptions;
  readonly #connection: ClusterConnection;
  #kubeconfig: Kubeconfig;
  #access: readonly Access[] = [];
  readonly informers: readonly ResourceInformer[];
  /** With what ends them. */
  readonly #running = new Map<ResourceInformer, AbortController>();
  /** Those that hear nothing more of the cluster, with the reason if it is theirs alone. */
  readonly #lost = new Map<ResourceInformer, string | undefined>();
  /** What is followed by now; the others are once somebody looks at them. */
  readonly #wanted: Set<KubernetesResourceName>;
  /** What is denied may be granted, and may have been denied only for a moment. */
  readonly #nextReview = new RetryPause(() => this.#reviewAgain());

  readonly #onDidChangeHealth = new EventEmitter();
  readonly onDidChangeHealth = this.#onDidChangeHealth.event;
  readonly #onDidReviewAccess = new EventEmitter();
  readonly onDidReviewAccess = this.#onDidReviewAccess.event;
  readonly #onDidChangeObjects = new EventEmitter<KubernetesResourceName>();
  readonly onDidChangeObjects = this.#onDidChangeObjects.event;

  constructor(
    readonly scope: KubernetesScope,
    kubeconfig: Kubeconfig,
    options: MonitoringOptions,
  ) {
    this.#kubeconfig = kubeconfig;
    this.#options = options;
    this.#wanted = new Set(
      options.isCurrent
        ? kubernetesResourceNames.filter(resource => !RARELY_WANTED.includes(resource))
        : ALWAYS_WANTED,
    );
    this.informers = createInformers(options.paths, scope.namespace);
    for (const informer of this.informers) {
      informer.onDidChange(() => this.#onDidChangeObjects.fire(informer.resource));
    }
    this.#connection = new ClusterConnection({
      ...options,
      findClient: () => options.clients.forApplication(this.#kubeconfig, scope.contextName),
      begin: cluster => this.#review(cluster),
    });
    this.#connection.onDidChange(() => this.#onDidChangeHealth.fire());
    this.#connection.onDidFail(error => this.#miss(error));
    this.#connection.onDidBreak(({ isElsewhere }) => {
      this.#disconnect();
      if (!isElsewhere) return;
      // What was there belongs to another cluster.
      for (const informer of this.informers) if (informer.objects.size > 0) informer.clear();
    });
  }

  get health(): ContextHealth {
    const { isChecking, found, failure, loginPrompt } = this.#connection;
    const [reason] = [...this.#lost.values()].filter(Boolean);
    return {
      contextName: this.scope.contextName,
      checking: isChecking,
      reachable: found !== undefined,
      offline: this.#lost.size > 0,
      errorMessage: failure === undefined ? reason : this.#explain(failure),
      loginPrompt,
    };
  }

  get access(): readonly Access[] {
    return this.#access;
  }

  readonly isLost = (informer: ResourceInformer): boolean => this.#lost.has(informer);

  /** Those that tell what the cluster has, or would if it weren't lost. */
  get followed(): readonly ResourceInformer[] {
    const permitted = this.#permitted;
    return this.informers.filter(
      informer =>
        this.isLost(informer) ||
        (this.#connection.found && this.#wanted.has(informer.resource) && permitted.has(informer.resource)),
    );
  }

  /** Another way to the cluster is tried at once. */
  update(kubeconfig: Kubeconfig): void {
    this.#kubeconfig = kubeconfig;
    this.#connection.update();
  }

  /** Looks whether the cluster is there, and follows what the user may see. Never fails. */
  look({ isWanted = false } = {}): Promise<void> {
    return this.#connection.look({ isWanted });
  }

  /** The computer has slept. */
  reconnect(): void {
    this.#connection.renew();
  }

  /** Follows a resource from now on, unless it does already. */
  want(resource: KubernetesResourceName): void {
    this.#connection.wake({ isWanted: true });
    if (this.#wanted.has(resource)) return;
    this.#wanted.add(resource);
    this.#follow(this.#connection.found);
  }

  async relay(
    resource: KubernetesResourceName,
    tell: (changes: ResourceChanges) => Promise<void>,
    signal: AbortSignal,
  ): Promise<void> {
    this.want(resource);
    await Promise.all(this.#informersOf(resource).map(informer => relayChanges(informer, tell, signal)));
  }

  dispose(): void {
    this.#connection.dispose();
    this.#nextReview.cancel();
    this.#disconnect();
    this.#onDidChangeHealth.dispose();
    this.#onDidReviewAccess.dispose();
    this.#onDidChangeObjects.dispose();
  }

  /** What was known of the cluster is still shown, and may be old. */
  #miss(error: unknown): void {
    for (const informer of this.informers) {
      if (informer.isListed && !this.#running.has(informer)) this.#lost.set(informer, undefined);
    }
    const reason = this.#explain(error);
    // Each try tells the same until something else is wrong.
    if (this.#connection.found || reason !== this.health.errorMessage) {
      console.error(`unable to reach the cluster of context ${this.scope.contextName}: ${reason}`);
    }
  }

  get #permitted(): ReadonlySet<KubernetesResourceName> {
    return new Set(this.#access.flatMap(access => (access.permitted ? access.resource : [])));
  }

  #informersOf(resource: KubernetesResourceName): ResourceInformer[] {
    return this.informers.filter(informer => informer.resource === resource);
  }

  #disconnect(): void {
    for (const end of this.#running.values()) end.abort();
    this.#running.clear();
  }

  /** Follows all that the user may see by now. */
  async #review(cluster: FoundCluster): Promise<void> {
    const { paths, reviewsAccess } = this.#options;
    const { namespace } = this.scope;
    this.#setAccess(
      reviewsAccess
        ? await reviewAccess(paths, kubernetesResourceNames, { ...cluster, namespace })
        : kubernetesResourceNames.map(resource => ({ resource, attrs: {}, permitted: true })),
    );
    this.#follow(cluster);
  }

  async #reviewAgain(): Promise<void> {
    const { found } = this.#connection;
    // One that is lost is asked as soon as it is found again.
    if (!found || this.#lost.size > 0) return;
    try {
      await this.#review(found);
    } catch (error: unknown) {
      if (!found.signal.aborted) this.#connection.report(error);
    }
  }

  #setAccess(access: readonly Access[]): void {
    const isNew = JSON.stringify(access) !== JSON.stringify(this.#access);
    this.#access = access;
    if (isNew) this.#onDidReviewAccess.fire();
    if (access.every(({ permitted }) => permitted)) this.#nextReview.succeed();
    else this.#nextReview.plan({ isUrgent: false });
  }

  /** Has each informer run that is wanted and permitted, and that doesn't run already. */
  #follow(cluster: FoundCluster | undefined): void {
    if (!cluster) return;
    const permitted = this.#permitted;
    for (const informer of this.informers) {
      if (!this.#wanted.has(informer.resource)) continue;
      if (!permitted.has(informer.resource)) this.#forbid(informer);
      else if (!this.#running.has(informer)) void this.#run(informer, cluster.client);
    }
  }

  async #run(informer: ResourceInformer, client: ClusterClient): Promise<void> {
    const end = new AbortController();
    this.#running.set(informer, end);
    try {
      await informer.follow({ client, signal: end.signal, onAnswer: () => this.#find(informer) });
      if (!end.signal.aborted) this.#running.delete(informer);
    } catch (error: unknown) {
      if (end.signal.aborted) return;
      this.#running.delete(informer);
      if (error instanceof ClusterError && error.status === FORBIDDEN) this.#forbid(informer, error.message);
      else this.#lose(informer, error);
    }
  }

  #forbid(informer: ResourceInformer, reason?: string): void {
    this.#running.get(informer)?.abort();
    this.#running.delete(informer);
    informer.clear();
    this.#find(informer);
    // Who may not see what happens to nodes may still see the other events.
    if (reason === undefined || informer !== this.#informersOf(informer.resource)[0]) return;
    this.#setAccess(
      this.#access.map(access =>
        access.resource === informer.resource ? { ...access, permitted: false, reason } : access,
      ),
    );
  }

  #lose(informer: ResourceInformer, error: unknown): void {
    const reason = this.#explain(error);
    if (!this.#lost.has(informer)) {
      const act = informer.isListed ? 'running' : 'starting';
      const { contextName } = this.scope;
      console.error(
        `error ${act} the informer for resource ${informer.resource} on context ${contextName}: ${reason}`,
      );
    }
    // What serves one resource can be out of order while the rest of the cluster isn't.
    const isTooLarge = error instanceof TooLargeError;
    const isOnlyThis = isTooLarge || (error instanceof ClusterError && (error.status ?? 0) >= SERVER_ERROR);
    this.#lost.set(informer, isOnlyThis ? `Unable to follow the ${informer.resource}: ${reason}` : reason);
    this.#onDidChangeHealth.fire();
    // It is followed again once somebody looks at it.
    if (isTooLarge) this.#wanted.delete(informer.resource);
    else this.#connection.report(error);
  }

  #find(informer: ResourceInformer): void {
    if (this.#lost.delete(informer)) this.#onDidChangeHealth.fire();
  }

  #explain(error: unknown): string {
    const name = this.#kubeconfig.findContext(this.scope.contextName)?.user;
    return explainFailure(
      error,
      this.#kubeconfig.users.find(user => user.name === name),
    );
  }
}

function createInformers(paths: ResourcePaths, namespace: string): ResourceInformer[] {
  const create = (resource: KubernetesResourceName, place: string, fieldSelector?: string) =>
    new ResourceInformer(resource, paths.versionOf(resource), paths.listOf(resource, place), fieldSelector);
  const informers = kubernetesResourceNames.map(resource => create(resource, namespace));
  if (namespace === NODES_NAMESPACE) return informers;
  return [...informers, create('events', NODES_NAMESPACE, 'involvedObject.kind=Node')];
}
