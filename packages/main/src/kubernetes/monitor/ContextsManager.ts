/*
 * Keeps one monitored context for each watched name and turns what these report into messages to
 * the page and events for subclasses. A kubeconfig enters through `update`, which drops contexts
 * that no longer fit it and starts the current one, while `refreshContextState` adds others on
 * request. The map of contexts is the shared state: queries read it afresh at each call, so
 * messages carry no data and only say that it is worth asking again. Counts are gathered for a
 * moment before they are told.
 */
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type {
  ContextHealth,
  ContextPermission,
  ContextResources,
  KubernetesTroubleshootingInformation,
  ResourceChanges,
  ResourceCount,
} from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import { onWakeUp } from '../../host/onWakeUp.ts';
import type { KubernetesHealths } from '../KubernetesHealths.ts';
import { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';
import { countActive } from './countActive.ts';
import { MonitoredContext, type MonitoringOptions } from './MonitoredContext.ts';
import type { ResourceInformer } from './ResourceInformer.ts';

/**
 * `isCurrent` is left out because it differs from context to context; `#monitor` works it out for
 * each.
 */
export interface ContextsManagerOptions extends Omit<MonitoringOptions, 'isCurrent'> {
  apiSender: Pick<ApiSender, 'send'>;
}

/** While much changes in a cluster, its counts are told this often. */
const COUNTS_PAUSE = 100;

/** Watches the current context, and others once somebody has asked how they are. */
export class ContextsManager implements KubernetesHealths {
  readonly #options: ContextsManagerOptions;
  readonly #apiSender: Pick<ApiSender, 'send'>;
  readonly #contexts = new Map<string, MonitoredContext>();
  #kubeconfig = Kubeconfig.empty;
  /**
   * The counts as last told, in JSON. It starts as two empty lists, so nothing is sent while there
   * is still nothing to count.
   */
  #toldCounts = '[[],[]]';
  #countsTimer: NodeJS.Timeout | undefined;
  /**
   * Reads the map when the machine wakes, so contexts added after construction are reconnected
   * too.
   */
  readonly #wakeUps = onWakeUp(() => {
    for (const context of this.#contexts.values()) context.reconnect();
  });

  readonly #onDidChangeStates = new EventEmitter();
  /** The health of a context, or how much there is in it. */
  readonly onDidChangeStates = this.#onDidChangeStates.event;
  readonly #onDidChangeObjects = new EventEmitter<KubernetesResourceName>();
  /** In the current context. */
  protected readonly onDidChangeObjects = this.#onDidChangeObjects.event;

  constructor(options: ContextsManagerOptions) {
    this.#options = options;
    this.#apiSender = options.apiSender;
  }

  /** Takes the kubeconfig, whose current context has the namespace that is to be watched. */
  update(kubeconfig: Kubeconfig): void {
    // Has to be read before the new kubeconfig is stored, or a switch of contexts would go
    // unnoticed.
    const former = this.#kubeconfig.currentContext;
    this.#kubeconfig = kubeconfig;
    const { currentContext } = kubeconfig;
    // `isCurrent` is fixed when a context is created, so both sides of a switch are dropped. Going
    // from a to b with both watched, b is created anew below, and a stays unwatched until somebody
    // refreshes it.
    if (former !== currentContext) {
      this.#forget(former);
      this.#forget(currentContext);
    }
    // Deleting the entry being visited is fine here: iteration over a Map goes on with the
    // remaining ones.
    for (const [name, context] of this.#contexts) {
      const isThere = kubeconfig.findContext(name) !== undefined;
      // A context is bound to its namespace for life. If that changed, the context is dropped; the
      // current one is then created again below, others only on request.
      if (isThere && context.scope.namespace === this.#namespaceOf(name)) context.update(kubeconfig);
      else this.#forget(name);
    }
    // Not awaited, so `update` returns before the cluster has answered. If the kubeconfig lacks
    // the current context, `#monitor` gives undefined and nothing starts.
    if (!this.#contexts.has(currentContext)) void this.#monitor(currentContext)?.look();
  }

  /** Looks at a context now, as the user wants, and watches it from then on. */
  async refreshContextState(name: string): Promise<void> {
    const context = this.#contexts.get(name) ?? this.#monitor(name);
    if (context) await context.look({ isWanted: true });
    else console.warn(`unable to refresh context ${name}: config not found for context ${name}`);
  }

  getContextsHealths(): ContextHealth[] {
    return [...this.#contexts.values()].map(({ health }) => health);
  }

  getContextsPermissions(): ContextPermission[] {
    return [...this.#contexts].flatMap(([contextName, { access }]) =>
      access.map(({ resource, ...review }) => ({ contextName, resourceName: resource, ...review })),
    );
  }

  /** The objects of one resource, in those of the contexts in which they are known. */
  getResources(contextNames: readonly string[], resource: KubernetesResourceName): ContextResources[] {
    return [...this.#contexts]
      .filter(([contextName]) => contextNames.includes(contextName))
      .map(([contextName, { informers }]) => {
        // Until an informer has listed, its objects are left out. A watched context thus always
        // gets an entry, perhaps with no items, while a name that isn't watched gets none.
        const listed = informers.filter(informer => informer.resource === resource && informer.isListed);
        return { contextName, items: listed.flatMap(({ objects }) => [...objects.values()]) };
      });
  }

  getResourcesCount(): ResourceCount[] {
    return this.#count(({ objects }) => objects.size);
  }

  getActiveResourcesCount(): ResourceCount[] {
    return this.#count(countActive);
  }

  /**
   * `objectsCount` stays undefined until the informer has listed, which keeps "not known yet"
   * apart from 0.
   */
  getTroubleshootingInformation(): KubernetesTroubleshootingInformation {
    return {
      healthCheckers: this.getContextsHealths(),
      permissionCheckers: this.getContextsPermissions(),
      informers: [...this.#contexts].flatMap(([contextName, { followed, isLost }]) =>
        followed.map(informer => ({
          contextName,
          resourceName: informer.resource,
          isOffline: isLost(informer),
          objectsCount: informer.isListed ? informer.objects.size : undefined,
        })),
      ),
    };
  }

  /**
   * Returns at once, without calling `onChanges`, if the context isn't watched or is watched in
   * another namespace.
   */
  async followResources(
    { contextName, namespace }: KubernetesScope,
    resource: KubernetesResourceName,
    onChanges: (changes: ResourceChanges) => Promise<void>,
    signal: AbortSignal,
  ): Promise<void> {
    const context = this.#contexts.get(contextName);
    // Otherwise the page is about to go on to what is the current one by now.
    if (context?.scope.namespace === namespace) await context.relay(resource, onChanges, signal);
  }

  /**
   * Doesn't go through `#forget`, which would send messages and start the counts timer again.
   */
  dispose(): void {
    clearTimeout(this.#countsTimer);
    this.#wakeUps.dispose();
    this.#onDidChangeStates.dispose();
    this.#onDidChangeObjects.dispose();
    for (const context of this.#contexts.values()) context.dispose();
    this.#contexts.clear();
  }

  protected get current(): MonitoredContext | undefined {
    return this.#contexts.get(this.#kubeconfig.currentContext);
  }

  /**
   * Asks the kubeconfig, not the map: a context can be known without being watched.
   */
  protected knows(contextName: string): boolean {
    return this.#kubeconfig.findContext(contextName) !== undefined;
  }

  /**
   * Used both to create a context and to compare it in `update`, so a missing namespace and an
   * explicit `default` count as the same.
   */
  #namespaceOf(contextName: string): string {
    return this.#kubeconfig.findContext(contextName)?.namespace ?? 'default';
  }

  /**
   * Creates and registers a context but doesn't contact the cluster; callers have to call `look`.
   * The listeners are attached before that, so they miss nothing of what the first look reports.
   */
  #monitor(name: string): MonitoredContext | undefined {
    if (!this.#kubeconfig.findContext(name)) return undefined;
    const scope = { contextName: name, namespace: this.#namespaceOf(name) };
    const context = new MonitoredContext(scope, this.#kubeconfig, {
      ...this.#options,
      isCurrent: name === this.#kubeconfig.currentContext,
    });
    context.onDidChangeHealth(() => this.#tellHealths());
    context.onDidReviewAccess(() => this.#apiSender.send('kubernetes-contexts-permissions'));
    context.onDidChangeObjects(resource => {
      this.#tellCountsSoon();
      // Compared at each event, so a context that has been replaced under the same name no longer
      // counts as current.
      if (context === this.current) this.#onDidChangeObjects.fire(resource);
    });
    this.#contexts.set(name, context);
    return context;
  }

  /**
   * Does nothing for a name that isn't watched, so `update` may call it freely. The entry is
   * deleted before anything is told, because receivers answer by reading the map.
   */
  #forget(name: string): void {
    const context = this.#contexts.get(name);
    if (!context) return;
    context.dispose();
    this.#contexts.delete(name);
    this.#tellHealths();
    this.#apiSender.send('kubernetes-contexts-permissions');
    this.#tellCountsSoon();
  }

  #tellHealths(): void {
    this.#apiSender.send('kubernetes-contexts-healths');
    this.#onDidChangeStates.fire();
  }

  /**
   * Adds up the informers of each resource per context. With 40 events from one informer and 3
   * from the one for nodes, `events` gets a single entry of 43. Where `count` gives undefined or
   * nothing is listed yet, the informer adds no entry, whereas a 0 does.
   */
  #count(count: (informer: ResourceInformer) => number | undefined): ResourceCount[] {
    return [...this.#contexts].flatMap(([contextName, { informers }]) => {
      const counts = new Map<KubernetesResourceName, number>();
      for (const informer of informers) {
        const { resource } = informer;
        const objects = informer.isListed ? count(informer) : undefined;
        // What happens to nodes is followed apart from the other events.
        if (objects !== undefined) counts.set(resource, (counts.get(resource) ?? 0) + objects);
      }
      return Array.from(counts, ([resourceName, sum]) => ({ contextName, resourceName, count: sum }));
    });
  }

  #tellCountsSoon(): void {
    // The first change starts the timer and later ones join it without moving it. Changes at 0, 30
    // and 90 ms are told once, at about 100 ms, so a steady stream can't put the telling off
    // forever.
    this.#countsTimer ??= setTimeout(() => {
      // Reset before the early return below, or no later change could start a timer.
      this.#countsTimer = undefined;
      const counts = JSON.stringify([this.getResourcesCount(), this.getActiveResourcesCount()]);
      // Most changes in a cluster leave the counts as they are.
      if (counts === this.#toldCounts) return;
      // Both lists are compared as one string, so a change in either sends both messages.
      this.#toldCounts = counts;
      this.#apiSender.send('kubernetes-resources-count');
      this.#apiSender.send('kubernetes-active-resources-count');
      this.#onDidChangeStates.fire();
    }, COUNTS_PAUSE);
  }
}
