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
import { LOGIN_FAILED } from '../client/ClusterLogin.ts';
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
  /** Whoever works with one that is lost waits for it. */
  isCurrent: boolean;
  /** How long a connected cluster may say nothing before it is asked whether it is still there, in milliseconds. */
  longestSilence?: number;
}

const PROBE_TIMEOUT = 5000;
const LONGEST_SILENCE = 30_000;
const FORBIDDEN = 403;
const NOT_FOUND = 404;
const SERVER_ERROR = 500;

/** Nodes belong to no namespace, but what happens to them is noted in one. */
const NODES_NAMESPACE = 'default';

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
  readonly informers: readonly ResourceInformer[];
  /** With what ends them. */
  readonly #running = new Map<ResourceInformer, AbortController>();
  /** Those that a failure has ended. */
  readonly #lost = new Set<ResourceInformer>();
  /** What is followed by now; the others are once somebody looks at them. */
  readonly #wanted: Set<KubernetesResourceName>;
  /** Ends the look at the cluster that is under way. */
  #look = new AbortController();
  readonly #retry = new RetryPause(() => this.look());
  #silence: NodeJS.Timeout | undefined;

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
    this.#health = { contextName: scope.contextName, checking: false, reachable: false, offline: false };
    this.#wanted = new Set(
      options.isCurrent
        ? kubernetesResourceNames.filter(resource => !RARELY_WANTED.includes(resource))
        : ALWAYS_WANTED,
    );
    this.informers = createInformers(options.paths, scope.namespace);
    for (const informer of this.informers) {
      informer.onDidChange(() => {
        this.#silence?.refresh();
        this.#onDidChangeObjects.fire(informer.resource);
      });
    }
  }

  get health(): ContextHealth {
    return this.#health;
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
        (this.#health.reachable && this.#wanted.has(informer.resource) && permitted.has(informer.resource)),
    );
  }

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
    this.#stopListening();
    this.#changeHealth({ checking: true });
    try {
      const client = this.#connect();
      await probe(client, signal);
      this.#access = await this.#reviewAccess(client, signal);
      this.#onDidReviewAccess.fire();
      this.#changeHealth({ checking: false, reachable: true, errorMessage: undefined });
      this.#retry.succeed();
      this.#follow(client);
      const { longestSilence = LONGEST_SILENCE } = this.#options;
      this.#silence = setTimeout(() => this.#askSilent(client, signal), longestSilence);
    } catch (error: unknown) {
      if (!signal.aborted) this.#miss(error);
    }
  }

  /** Goes on over new connections: those from before the computer slept may be dead, which is noticed only after a while. */
  reconnect(): void {
    // Lost as it is, it is looked for already.
    if (this.#running.size === 0) return;
    this.#disconnect();
    this.#client?.disconnect();
    void this.look();
  }

  /** Follows a resource from now on, unless it does already. */
  want(resource: KubernetesResourceName): void {
    if (this.#wanted.has(resource)) return;
    this.#wanted.add(resource);
    if (this.#client && this.#health.reachable) this.#follow(this.#client);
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
    this.#look.abort();
    this.#retry.cancel();
    this.#stopListening();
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

  /** A connection can die without a word, and a cluster in which nothing happens is silent, too. */
  async #askSilent(client: ClusterClient, signal: AbortSignal): Promise<void> {
    try {
      await probe(client, signal);
    } catch (error: unknown) {
      if (signal.aborted) return;
      // Whatever it answers, it is there.
      if (!(error instanceof ClusterError) || error.status === undefined) {
        this.#disconnect();
        // Logs wait on dead connections, too.
        client.disconnect();
        this.#miss(error);
        return;
      }
    }
    this.#silence?.refresh();
  }

  #stopListening(): void {
    clearTimeout(this.#silence);
    this.#silence = undefined;
  }

  /** What was known of the cluster is still shown, and may be old. */
  #miss(error: unknown): void {
    for (const informer of this.informers) {
      if (informer.isListed && !this.#running.has(informer)) this.#lost.add(informer);
    }
    const offline = this.#lost.size > 0;
    const errorMessage = this.#explain(error);
    // Each try tells the same until something else is wrong.
    if (this.#health.reachable || errorMessage !== this.#health.errorMessage) {
      console.error(`unable to reach the cluster of context ${this.scope.contextName}: ${errorMessage}`);
    }
    this.#changeHealth({ checking: false, reachable: false, offline, errorMessage });
    this.#retryLater(error);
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
    const permitted = this.#permitted;
    for (const informer of this.informers) {
      if (!this.#wanted.has(informer.resource)) continue;
      if (!permitted.has(informer.resource)) this.#forbid(informer);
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
    // Who may not see what happens to nodes may still see the other events.
    if (reason === undefined || informer !== this.#informersOf(informer.resource)[0]) return;
    this.#access = this.#access.map(access =>
      access.resource === informer.resource ? { ...access, permitted: false, reason } : access,
    );
    this.#onDidReviewAccess.fire();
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
    this.#lost.add(informer);
    // What serves one resource can be out of order while the rest of the cluster isn't.
    const isOnlyThis = error instanceof ClusterError && (error.status ?? 0) >= SERVER_ERROR;
    const errorMessage = isOnlyThis ? `Unable to follow the ${informer.resource}: ${reason}` : reason;
    this.#changeHealth({ offline: true, errorMessage });
    this.#retryLater(error);
  }

  #find(informer: ResourceInformer): void {
    if (!this.#lost.delete(informer) || this.#lost.size > 0) return;
    this.#changeHealth({ offline: false, errorMessage: undefined });
  }

  #retryLater(error: unknown): void {
    const { isCurrent } = this.#options;
    // Each try can open a browser for the user to log in.
    const isLogin = error instanceof ClusterError && error.reason === LOGIN_FAILED;
    if (isCurrent || !isLogin) this.#retry.plan({ isUrgent: isCurrent && !isLogin });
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

function createInformers(paths: ResourcePaths, namespace: string): ResourceInformer[] {
  const create = (resource: KubernetesResourceName, place: string, fieldSelector?: string) =>
    new ResourceInformer(resource, paths.versionOf(resource), paths.listOf(resource, place), fieldSelector);
  const informers = kubernetesResourceNames.map(resource => create(resource, namespace));
  if (namespace === NODES_NAMESPACE) return informers;
  return [...informers, create('events', NODES_NAMESPACE, 'involvedObject.kind=Node')];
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
