/*
 * Runs the operations of provider lifecycles, keeping each registered lifecycle together with the
 * context that its operations receive. Start, stop and the provider's own initialisation go
 * through `#run`, which waits for the extension and then announces the change. Where a provider
 * lacks the needed method, starting turns to its first connection and initialising to one of its
 * connection factories. Failures of the extension reach the caller.
 */
import type { ProviderEvent, ProviderLifecycle } from '@velkor-desktop/api';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { requireDefined } from '../errors/requireDefined.ts';
import type { UsageTracker } from '../host/UsageTracker.ts';
import { LifecycleContextImpl } from './LifecycleContextImpl.ts';
import type { ProviderChanges } from './ProviderChanges.ts';
import type { ProviderConnections } from './ProviderConnections.ts';
import type { ProviderLookup } from './ProviderLookup.ts';
import type { RegisteredProvider } from './RegisteredProvider.ts';
import { Registrations } from './Registrations.ts';

type Operation = 'initialize' | 'start' | 'stop';

/** Starts and stops providers, and makes them ready for their first start. */
export class ProviderLifecycles {
  /**
   * Lifecycle and context share one entry, so they are replaced and removed together.
   */
  readonly #registrations = new Registrations<{
    lifecycle: ProviderLifecycle;
    context: LifecycleContextImpl;
  }>();

  constructor(
    private readonly providers: ProviderLookup,
    private readonly connections: ProviderConnections,
    private readonly telemetry: UsageTracker,
    private readonly changes: ProviderChanges,
    private readonly didUpdateProvider: EventEmitter<ProviderEvent>,
  ) {}

  register(provider: RegisteredProvider, lifecycle: ProviderLifecycle): Disposable {
    // Each registration gets a new context, so a lifecycle that replaces another does not write
    // into the log of its predecessor.
    const registration = { lifecycle, context: new LifecycleContextImpl() };
    const disposable = this.#registrations.add(provider.internalId, registration, () =>
      this.changes.announce(),
    );
    this.changes.announce();
    return disposable;
  }

  getProviderLifecycle(internalId: string): ProviderLifecycle | undefined {
    return this.#registrations.get(internalId)?.lifecycle;
  }

  /** The log of the provider's operations. */
  getMatchingLifecycleContext(internalId: string): LifecycleContextImpl {
    const registration = this.#registrations.get(internalId);
    return requireDefined(registration, `no lifecycle context matching provider id ${internalId}`).context;
  }

  async startProviderLifecycle(internalId: string): Promise<void> {
    await this.#run('start', internalId);
  }

  async stopProviderLifecycle(internalId: string): Promise<void> {
    await this.#run('stop', internalId);
  }

  /** Starts the provider itself or, where it is no more than its connections, the first of those. */
  async startProvider(internalId: string): Promise<void> {
    // A registered lifecycle settles the matter: the connections are not tried, even if its start
    // fails.
    if (this.getProviderLifecycle(internalId)) return this.startProviderLifecycle(internalId);
    // With no connections the destructuring gives undefined, which the next line turns into an
    // error. Only the first connection is considered, even if a later one could be started.
    const [connection] = this.providers.getMatchingProvider(internalId).connections;
    if (!connection) throw new Error('The provider does not have any connection to start');
    if (!connection.lifecycle?.start) {
      throw new Error(`The connection ${connection.name} does not support start lifecycle`);
    }
    await connection.lifecycle.start(this.connections.getLifecycleContext(connection));
  }

  /** Lets the provider prepare the machine. If that fails it is no more than installed. */
  async initializeProvider(internalId: string): Promise<void> {
    // Looked up before the status changes and outside the `try`, so an unknown id fails without
    // touching any provider.
    const provider = this.providers.getMatchingProvider(internalId);
    provider.updateStatus('configuring');
    try {
      await this.#initialize(provider);
    } catch (error: unknown) {
      // The status becomes `installed` whatever it was before the attempt, and the error still
      // goes to the caller. On success the provider stays `configuring` until something else
      // updates it.
      provider.updateStatus('installed');
      throw error;
    }
  }

  async #initialize(provider: RegisteredProvider): Promise<void> {
    if (this.getProviderLifecycle(provider.internalId)?.initialize) {
      await this.#run('initialize', provider.internalId);
      return;
    }
    // The order of this list decides when several factories can initialise: container, then
    // Kubernetes, then virtual machine. A factory without `initialize` is passed over, so a
    // provider with a plain container factory and a capable `vm` one uses the latter.
    const factory = (['container', 'kubernetes', 'vm'] as const)
      .map(type => provider.getConnectionFactory(type))
      .find(candidate => candidate?.initialize);
    if (!factory?.initialize) throw new Error('No initialize implementation found for this provider');
    // Tracked before the call, so attempts that fail are counted too.
    this.telemetry.track('initializeProvider', { name: provider.name });
    await factory.initialize();
  }

  async #run(operation: Operation, internalId: string): Promise<void> {
    const provider = this.providers.getMatchingProvider(internalId);
    const { lifecycle, context } = requireDefined(
      this.#registrations.get(internalId),
      `no provider lifecycle matching provider id ${internalId}`,
    );
    // Called on the lifecycle itself, so its methods may use `this`. A lifecycle without the
    // operation does nothing here and the steps below still follow; one that rejects skips them.
    await lifecycle[operation]?.(context);
    this.changes.announce();
    if (operation === 'initialize') return;
    // The status is read after the operation, so the event carries what the extension has set in
    // the meantime. Initialising ends before this point and fires no such event.
    this.didUpdateProvider.fire({ id: internalId, name: provider.name, status: provider.status });
  }
}
