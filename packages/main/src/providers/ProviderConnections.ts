/*
 * Registers connections, remembers the last status seen of each, and turns differences into events
 * and messages. Containers get an engine and are told of through the connection events, while
 * Kubernetes and VM connections are counted and reported through the sender. Changes that
 * connections make by themselves show up only when `checkStatuses` is called, which compares a
 * fresh reading with the remembered one. Both that check and the disposable from `register` fire
 * `onDidStop`, for those who keep something running on a connection.
 */
import type {
  ContainerProviderConnection,
  KubernetesProviderConnection,
  ProviderConnection,
  VmProviderConnection,
} from '@velkor-desktop/api';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ProviderConnectionStatus } from '@velkor-desktop/core-api/provider-connection-info';
import type { UsageTracker } from '../host/UsageTracker.ts';
import { ConnectionAnnouncer } from './ConnectionAnnouncer.ts';
import type { ConnectionEvents } from './ConnectionEvents.ts';
import { ConnectionInfos } from './ConnectionInfos.ts';
import type { ContainerEngines } from './ContainerEngines.ts';
import { isContainerConnection, isKubernetesConnection } from './connectionTypes.ts';
import { LifecycleContextImpl } from './LifecycleContextImpl.ts';
import type { ProviderChanges } from './ProviderChanges.ts';
import type { RegisteredProvider } from './RegisteredProvider.ts';
import { StatusReader } from './StatusReader.ts';

/** Follows the connections that providers have, and tells everybody when one comes, goes, or changes its status. */
export class ProviderConnections {
  /**
   * Shared with `infos`, so that the check and the infos read statuses through the same reader.
   */
  readonly #statusReader = new StatusReader();
  readonly infos: ConnectionInfos;
  readonly announcer: ConnectionAnnouncer;
  /**
   * Weak, like the statuses below, so that neither map keeps a connection alive that nobody else
   * holds.
   */
  readonly #contexts = new WeakMap<ProviderConnection, LifecycleContextImpl>();
  /**
   * A container connection has no entry before its first reported status, so whatever the check
   * may report first counts as a change.
   */
  readonly #lastStatuses = new WeakMap<ProviderConnection, ProviderConnectionStatus>();
  readonly #counts = { kubernetes: 0, vm: 0 };

  readonly #didStop = new EventEmitter<{ connection: ProviderConnection; isGone: boolean }>();
  /** A connection doesn't run any more, or was taken back. */
  readonly onDidStop = this.#didStop.event;

  constructor(
    private readonly changes: ProviderChanges,
    readonly events: ConnectionEvents,
    private readonly apiSender: ApiSender,
    private readonly engines: ContainerEngines,
    private readonly telemetry: UsageTracker,
  ) {
    this.infos = new ConnectionInfos(changes, this.#statusReader);
    this.announcer = new ConnectionAnnouncer(changes, events, engines);
  }

  register(provider: RegisteredProvider, connection: ProviderConnection): Disposable {
    const unregister = isContainerConnection(connection)
      ? this.#registerContainerConnection(provider, connection)
      : this.#registerOtherConnection(connection);
    this.changes.announce();
    return Disposable.create(() => {
      // Without this, a container connection registered again with an unchanged status would never
      // be reported.
      this.#lastStatuses.delete(connection);
      unregister();
      this.changes.announce();
      // Comes last, when the connection has been unregistered. `isGone` tells listeners to drop
      // what they keep for it, which a mere stop doesn't.
      this.#didStop.fire({ connection, isGone: true });
    });
  }

  #registerContainerConnection(
    provider: RegisteredProvider,
    connection: ContainerProviderConnection,
  ): () => void {
    const { events } = this;
    // Registered before the event is fired, so that whoever hears of the connection finds its
    // engine in place. Removal keeps the matching order: the engine goes first, then the event.
    const engine = this.engines.registerContainerConnection(provider, connection, {
      onBeforeDidUpdateContainerConnection: events.beforeDidUpdateContainerConnection.event,
    });
    events.didRegisterContainerConnection.fire({ providerId: provider.id, connection });
    return () => {
      engine.dispose();
      events.didUnregisterContainerConnection.fire({ providerId: provider.id });
    };
  }

  #registerOtherConnection(connection: KubernetesProviderConnection | VmProviderConnection): () => void {
    const { apiSender } = this;
    const { name } = connection;
    const { type, usageEvent } = isKubernetesConnection(connection)
      ? ({ type: 'kubernetes', usageEvent: 'registerKubernetesProviderConnection' } as const)
      : ({ type: 'vm', usageEvent: 'registerVmProviderConnection' } as const);
    // Remembered at once, so that the first check reports only what has changed since
    // registration.
    this.#lastStatuses.set(connection, this.#statusReader.read(connection));
    // Counted up before it is sent, so the first VM connection gives a total of 1; unregistering
    // takes it off again.
    this.telemetry.track(usageEvent, { name, total: ++this.#counts[type] });
    apiSender.send(`provider-register-${type}-connection`, { name });
    return () => {
      this.#counts[type]--;
      apiSender.send('provider-change', {});
      apiSender.send(`provider-unregister-${type}-connection`, { name });
    };
  }

  /** The log and the context of the connection's operations. */
  getLifecycleContext(connection: ProviderConnection): LifecycleContextImpl {
    // Made on first demand and the same from then on, so all operations on a connection share one
    // log.
    const context = this.#contexts.get(connection) ?? new LifecycleContextImpl();
    this.#contexts.set(connection, context);
    return context;
  }

  /** Looks whether connections have changed their status by themselves. */
  checkStatuses(provider: RegisteredProvider): void {
    for (const connection of provider.connections) {
      const status = this.#statusReader.read(connection);
      // Whoever hears that an engine has started asks it.
      const canBeAsked =
        !isContainerConnection(connection) || this.engines.isApiAttached(toEngineId(provider.id, connection));
      // Skipped without being remembered, so the change isn't lost. With 'starting' remembered and
      // 'started' read, each check passes over the connection until its API is attached, and the
      // next one reports it.
      const isEarly = status === 'started' && !canBeAsked;
      if (isEarly || status === this.#lastStatuses.get(connection)) continue;
      // Stored before anybody is told, so that a listener who sets off another check doesn't get
      // the same change twice.
      this.#lastStatuses.set(connection, status);
      this.changes.announce();
      // Every status but 'started' counts, 'starting' and 'unknown' included. Going from 'stopped'
      // to 'starting' fires again, so listeners have to bear repeated stops.
      if (status !== 'started') this.#didStop.fire({ connection, isGone: false });
      if (isContainerConnection(connection)) this.#containerStatusChanged(provider, connection, status);
      else this.apiSender.send('provider-change', {});
    }
  }

  #containerStatusChanged(
    provider: RegisteredProvider,
    connection: ContainerProviderConnection,
    status: ProviderConnectionStatus,
  ): void {
    this.events.didUpdateContainerConnection.fire({ providerId: provider.id, connection, status });
    this.apiSender.send('provider-container-connection-update-status');
  }
}
