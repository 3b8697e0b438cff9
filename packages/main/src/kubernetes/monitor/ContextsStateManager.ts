/*
 * Turns the events of the base class into messages that carry their data. Changes of health or
 * counts lead to `#tellStates`, changes of objects to `#tellObjects`, and both pass through
 * `#soon`, which gathers them by key. Data is collected when a timer fires, so it shows the state
 * of that moment. The subscriber counts decide which lists are sent; they outlive the contexts, so
 * `update` asks each new current context for them again.
 */
import type { CoreV1Event, KubernetesObject } from '@kubernetes/client-node';
import { NO_CURRENT_CONTEXT_ERROR } from '@velkor-desktop/core-api';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type {
  CheckingState,
  ContextGeneralState,
  ContextHealth,
  ResourceCount,
} from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import type { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';
import { ContextsManager, type ContextsManagerOptions } from './ContextsManager.ts';

/** What changes within this time is told together. */
const GATHERING = 100;

/** What happens to other objects isn't told. */
const KINDS_WITH_EVENTS = ['Deployment', 'Pod', 'Node', 'Service'];

/**
 * Monitors the contexts while `kubernetes.statesExperimental` is off: without asking what the user may see, and with events that
 * carry whole states and lists.
 */
export class ContextsStateManager extends ContextsManager {
  /**
   * The base class's field of the same name is private to it, so this class keeps its own
   * reference.
   */
  readonly #apiSender: Pick<ApiSender, 'send'>;
  /** How many want the list of a resource. */
  readonly #subscribers = new Map<KubernetesResourceName, number>();
  /** What is told soon. */
  readonly #timers = new Map<string, NodeJS.Timeout>();

  constructor(options: Omit<ContextsManagerOptions, 'reviewsAccess'>) {
    super({ ...options, reviewsAccess: false });
    this.#apiSender = options.apiSender;
    this.onDidChangeStates(() => this.#tellStates());
    this.onDidChangeObjects(resource => this.#tellObjects(resource));
  }

  override update(kubeconfig: Kubeconfig): void {
    super.update(kubeconfig);
    // The base class may just have replaced the current context, and a new one hasn't been asked
    // for these resources yet.
    for (const resource of this.#subscribers.keys()) this.current?.want(resource);
    // Needed even if no context was touched, since the state of the current one is also told when
    // there is none.
    this.#tellStates();
  }

  override async refreshContextState(name: string): Promise<void> {
    // Makes the call reject for an unknown name, where the base class would only log a warning.
    if (!this.knows(name)) throw new Error(`context ${name} not found`);
    await super.refreshContextState(name);
  }

  getContextsGeneralState(): Map<string, ContextGeneralState> {
    const counts = this.getResourcesCount();
    return new Map(
      this.getContextsHealths().map(health => [health.contextName, describeState(health, counts)]),
    );
  }

  /**
   * Without a watched current context it still gives a complete answer: unreachable, with an error
   * and zero counts.
   */
  getCurrentContextGeneralState(): ContextGeneralState {
    if (this.current) return describeState(this.current.health, this.getResourcesCount());
    return { reachable: false, error: NO_CURRENT_CONTEXT_ERROR, resources: { pods: 0, deployments: 0 } };
  }

  /** Answers with the objects that are known, and tells of the list whenever it changes. */
  registerGetCurrentContextResources(resource: KubernetesResourceName): KubernetesObject[] {
    // Subscriptions are counted, not named. After two for `pods`, the first
    // `unregisterGetCurrentContextResources` leaves 1 and updates go on; the second removes the
    // entry and they stop.
    this.#subscribers.set(resource, (this.#subscribers.get(resource) ?? 0) + 1);
    this.current?.want(resource);
    return this.#listObjects(resource);
  }

  unregisterGetCurrentContextResources(resource: KubernetesResourceName): [] {
    const count = this.#subscribers.get(resource);
    // A count of 0 is never stored, so a missing entry means there is no subscription left to end.
    if (!count) throw new Error(`unsubscribe before subscribe on resource ${resource}`);
    if (count > 1) this.#subscribers.set(resource, count - 1);
    else this.#subscribers.delete(resource);
    return [];
  }

  /**
   * The base class goes first, as that silences the events which start timers here. Then the
   * pending timers are cleared, so that nothing is sent afterwards.
   */
  override dispose(): void {
    super.dispose();
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
  }

  #listObjects(resource: KubernetesResourceName): KubernetesObject[] {
    // An unreachable or offline context gives an empty list, even if its informers still hold
    // objects from before.
    if (!this.current || !isReachable(this.current.health)) return [];
    const objects = this.getResources([this.current.scope.contextName], resource).flatMap(
      ({ items }) => items,
    );
    return resource === 'events' ? objects.filter(isTold) : objects;
  }

  #tellStates(): void {
    // The three messages share one key and one timer, so they describe the same moment.
    this.#soon('states', () => {
      const healths = this.getContextsHealths();
      this.#apiSender.send(
        'kubernetes-contexts-checking-state-update',
        new Map(healths.map(health => [health.contextName, checkingOf(health)])),
      );
      this.#apiSender.send('kubernetes-contexts-general-state-update', this.getContextsGeneralState());
      this.#apiSender.send(
        'kubernetes-current-context-general-state-update',
        this.getCurrentContextGeneralState(),
      );
    });
    // A context that can't be reached shows none.
    for (const resource of this.#subscribers.keys()) this.#tellObjects(resource);
  }

  #tellObjects(resource: KubernetesResourceName): void {
    // Checked when the change comes in, not when the timer fires: a list already due is still sent
    // if its last subscriber leaves in between.
    if (!this.#subscribers.has(resource)) return;
    this.#soon(resource, () =>
      this.#apiSender.send(`kubernetes-current-context-${resource}-update`, this.#listObjects(resource)),
    );
  }

  #soon(what: string, tell: () => void): void {
    // A later `tell` for the same key is dropped in favour of the waiting one. That loses nothing,
    // as long as `tell` reads the state when it runs and doesn't capture it beforehand.
    if (this.#timers.has(what)) return;
    const timer = setTimeout(() => {
      // Removed before telling, so that a change from then on gets a timer of its own.
      this.#timers.delete(what);
      tell();
    }, GATHERING);
    this.#timers.set(what, timer);
  }
}

/**
 * Both are needed: `reachable` can still be true for a context that has gone offline.
 */
const isReachable = ({ reachable, offline }: ContextHealth): boolean => reachable && !offline;

const checkingOf = ({ checking }: ContextHealth): CheckingState => ({
  state: checking ? 'checking' : 'waiting',
});

function describeState(health: ContextHealth, counts: readonly ResourceCount[]): ContextGeneralState {
  const { contextName, errorMessage } = health;
  const reachable = isReachable(health);
  const countOf = (resource: KubernetesResourceName): number => {
    const known = counts.find(count => count.contextName === contextName && count.resourceName === resource);
    // Gives 0 for a context that can't be reached as well as for a count that isn't known. With 12
    // pods listed, an offline context shows 0 and shows 12 again once it is back.
    return (reachable && known?.count) || 0;
  };
  // The `error` key is left out altogether, not set to undefined, when there is no message.
  return {
    checking: checkingOf(health),
    ...(errorMessage !== undefined && { error: errorMessage }),
    reachable,
    resources: { pods: countOf('pods'), deployments: countOf('deployments') },
  };
}

/**
 * An event that names no object, or an object without a kind, falls back to an empty kind, which
 * isn't in the list, and is left out.
 */
const isTold = (event: KubernetesObject & Partial<CoreV1Event>): boolean =>
  KINDS_WITH_EVENTS.includes(event.involvedObject?.kind ?? '');
