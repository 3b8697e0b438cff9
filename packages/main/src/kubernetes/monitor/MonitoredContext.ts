import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { ContextHealth, ResourceChanges } from '@velkor-desktop/core-api/kubernetes-monitoring';
import {
  type KubernetesResourceName,
  kubernetesResourceNames,
} from '@velkor-desktop/core-api/kubernetes-resources';
import type { ClusterClient } from '../client/ClusterClient.ts';
import type { ClusterClients } from '../client/ClusterClients.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { explainFailure } from './explainFailure.ts';
import { ResourceInformer } from './ResourceInformer.ts';
import { RetryPause } from './RetryPause.ts';
import { relayChanges } from './relayChanges.ts';
import { type Access, reviewAccess } from './reviewAccess.ts';

export interface MonitoringOptions {
  clients: ClusterClients;
  paths: ResourcePaths;
  /** Asks first what the user may see; otherwise the cluster's refusals tell. */
  reviewsAccess: boolean;
  /** One that is lost is looked for again by itself. */
  isCurrent: boolean;
}

const PROBE_TIMEOUT = 5000;
const FORBIDDEN = 403;
const NOT_FOUND = 404;

/** Much happens in a cluster of which only few pages tell. */
const RARELY_WANTED: readonly KubernetesResourceName[] = ['events'];
const ALWAYS_WANTED: readonly KubernetesResourceName[] = ['pods', 'deployments'];

/**
 * Watches one namespace of a context. While the cluster is lost, its objects stay as they were last known; the pauses between the
 * tries to find it again grow.
 */
export class MonitoredContext {
  readonly #options: MonitoringOptions;
  #kubeconfig: Kubeconfig;
  #client: ClusterClient | undefined;
  #health: ContextHealth;
  #access: readonly Access[] = [];
  readonly #informers: ReadonlyMap<KubernetesResourceName, ResourceInformer>;
  /** With what ends them. */
  readonly #running = new Map<ResourceInformer, AbortController>();
  /** Those that a failure has ended. */
  readonly #lost = new Set<ResourceInformer>();
  /** What is followed by now; the others are once somebody looks at them. */
  readonly #wanted: Set<KubernetesResourceName>;
  /** Ends the look at the cluster that is under way. */
  #look = new AbortController();
  readonly #retry = new RetryPause(() => this.look());

  readonly #onDidChangeHealth = new EventEmitter();
  readonly onDidChangeHealth = this.#onDidChangeHealth.event;
  readonly #onDidReviewAccess = new EventEmitter();
  readonly onDidReviewAccess = this.#onDidReviewAccess.event;
  readonly #onDidChangeObjects = new EventEmitter();
  readonly onDidChangeObjects = this.#onDidChangeObjects.event;

  constructor(
    readonly scope: KubernetesScope,
    kubeconfig: Kubeconfig,
    options: MonitoringOptions,
  ) {
    this.#kubeconfig = kubeconfig;
    this.#options = options;
    this.#health = { contextName: scope.contextName, checking: false, reachable: false, offline: false };
    this.#wanted = new Set(
      options.isCurrent
        ? kubernetesResourceNames.filter(resource => !RARELY_WANTED.includes(resource))
        : ALWAYS_WANTED,
    );
    this.#informers = new Map(
      kubernetesResourceNames.map(resource => {
        const path = options.paths.listOf(resource, scope.namespace);
        const informer = new ResourceInformer(resource, options.paths.versionOf(resource), path);
        informer.onDidChange(() => this.#onDidChangeObjects.fire());
        return [resource, informer];
      }),
    );
  }

  get health(): ContextHealth {
    return this.#health;
  }

  get access(): readonly Access[] {
    return this.#access;
  }

  get informers(): readonly ResourceInformer[] {
    return [...this.#informers.values()];
  }

  readonly isLost = (informer: ResourceInformer): boolean => this.#lost.has(informer);

  /** Another way to the cluster is tried at once. */
  update(kubeconfig: Kubeconfig): void {
    this.#kubeconfig = kubeconfig;
    if (this.#findClient() === this.#client) return;
    this.#retry.reset();
    void this.look();
  }

  /** Looks whether the cluster is there, and follows what the user may see. Never fails. */
  async look(): Promise<void> {
    this.#look.abort();
    this.#look = new AbortController();
    const { signal } = this.#look;
    this.#retry.cancel();
    this.#changeHealth({ checking: true });
    try {
      const client = this.#connect();
      await probe(client, signal);
      this.#access = await this.#reviewAccess(client, signal);
      this.#onDidReviewAccess.fire();
      this.#changeHealth({ checking: false, reachable: true, errorMessage: undefined });
      this.#retry.succeed();
      this.#follow(client);
    } catch (error: unknown) {
      if (signal.aborted) return;
      // What was known of the cluster is still shown, and may be old.
      for (const informer of this.informers) {
        if (informer.isListed && !this.#running.has(informer)) this.#lost.add(informer);
      }
      const offline = this.#lost.size > 0;
      this.#changeHealth({
        checking: false,
        reachable: false,
        offline,
        errorMessage: this.#explain(error),
      });
      this.#retryLater();
    }
  }

  async relay(
    resource: KubernetesResourceName,
    tell: (changes: ResourceChanges) => Promise<void>,
    signal: AbortSignal,
  ): Promise<void> {
    const informer = this.#informers.get(resource);
    if (!informer) return;
    if (!this.#wanted.has(resource)) {
      this.#wanted.add(resource);
      if (this.#client && this.#health.reachable) this.#follow(this.#client);
    }
    await relayChanges(informer, tell, signal);
  }

  dispose(): void {
    this.#look.abort();
    this.#retry.cancel();
    this.#disconnect();
    this.#onDidChangeHealth.dispose();
    this.#onDidReviewAccess.dispose();
    this.#onDidChangeObjects.dispose();
  }

  /** Nothing while the kubeconfig lacks what the context needs. */
  #findClient(): ClusterClient | undefined {
    try {
      return this.#options.clients.get(this.#kubeconfig, this.scope.contextName);
    } catch {
      return undefined;
    }
  }

  #connect(): ClusterClient {
    const client = this.#options.clients.get(this.#kubeconfig, this.scope.contextName);
    if (client === this.#client) return client;
    this.#disconnect();
    // What was there belongs to another cluster.
    if (this.#client && client.address !== this.#client.address) {
      for (const informer of this.informers) informer.clear();
    }
    this.#client = client;
    return client;
  }

  #disconnect(): void {
    for (const end of this.#running.values()) end.abort();
    this.#running.clear();
  }

  async #reviewAccess(client: ClusterClient, signal: AbortSignal): Promise<Access[]> {
    const { paths, reviewsAccess } = this.#options;
    if (!reviewsAccess) {
      return kubernetesResourceNames.map(resource => ({ resource, attrs: {}, permitted: true }));
    }
    const { namespace } = this.scope;
    return reviewAccess(paths, kubernetesResourceNames, { client, namespace, signal });
  }

  /** Has each informer run that is wanted and permitted, and that doesn't run already. */
  #follow(client: ClusterClient): void {
    for (const { resource, permitted } of this.#access) {
      const informer = this.#informers.get(resource);
      if (!informer || !this.#wanted.has(resource)) continue;
      if (!permitted) this.#forbid(informer);
      else if (!this.#running.has(informer)) void this.#run(informer, client);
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
    if (reason === undefined) return;
    this.#access = this.#access.map(access =>
      access.resource === informer.resource ? { ...access, permitted: false, reason } : access,
    );
    this.#onDidReviewAccess.fire();
  }

  #lose(informer: ResourceInformer, error: unknown): void {
    this.#lost.add(informer);
    this.#changeHealth({ offline: true, errorMessage: this.#explain(error) });
    this.#retryLater();
  }

  #find(informer: ResourceInformer): void {
    if (!this.#lost.delete(informer) || this.#lost.size > 0) return;
    this.#changeHealth({ offline: false, errorMessage: undefined });
  }

  #retryLater(): void {
    if (this.#options.isCurrent) this.#retry.plan();
  }

  #explain(error: unknown): string {
    const name = this.#kubeconfig.findContext(this.scope.contextName)?.user;
    return explainFailure(
      error,
      this.#kubeconfig.users.find(user => user.name === name),
    );
  }

  #changeHealth(change: Partial<ContextHealth>): void {
    this.#health = { ...this.#health, ...change };
    this.#onDidChangeHealth.fire();
  }
}

/** Settles when the cluster is there, and fails otherwise. */
async function probe(client: ClusterClient, signal: AbortSignal): Promise<void> {
  try {
    (await client.stream('/readyz', { timeout: PROBE_TIMEOUT, signal })).resume();
  } catch (error: unknown) {
    // Some clusters don't know the question, or answer it to administrators only.
    const isThere = error instanceof ClusterError && [FORBIDDEN, NOT_FOUND].includes(error.status ?? 0);
    if (!isThere) throw error;
  }
}
