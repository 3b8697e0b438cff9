/*
 * Turns the outcome of an operation into events and a general change announcement. Container
 * connections take a detour: after a start they are called `starting`, and `started` follows only
 * once the API of their engine is attached. Until then a subscription is kept per engine, and any
 * newer announcement for the same engine ends it.
 */
import type { ContainerProviderConnection, ProviderConnection } from '@velkor-desktop/api';
import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ProviderConnectionStatus } from '@velkor-desktop/core-api/provider-connection-info';
import type { ConnectionEvents } from './ConnectionEvents.ts';
import type { ContainerEngines } from './ContainerEngines.ts';
import { isContainerConnection, isKubernetesConnection } from './connectionTypes.ts';
import type { ProviderChanges } from './ProviderChanges.ts';

/** Tells what an operation has made of a connection, before the connection itself says so. */
export class ConnectionAnnouncer {
  /** By engine: the subscription of who waits for it to call its connection started. */
  readonly #awaited = new Map<string, Disposable>();

  constructor(
    private readonly changes: ProviderChanges,
    private readonly events: ConnectionEvents,
    private readonly engines: ContainerEngines,
  ) {}

  announce(
    providerId: string,
    connection: ProviderConnection,
    status: ProviderConnectionStatus,
    error?: string,
  ): void {
    if (isContainerConnection(connection)) {
      // Without this, an engine attached after a stop would still have its connection called
      // started.
      this.#stopWaiting(toEngineId(providerId, connection));
      this.#announceContainerConnection(providerId, connection, status, error);
      return;
    }
    // A VM connection has no event of its own, so for it this general announcement is all there
    // is.
    this.changes.announce();
    if (!isKubernetesConnection(connection)) return;
    const { name, endpoint } = connection;
    this.events.didUpdateKubernetesConnection.fire({
      providerId,
      connection: { name, endpoint, status: () => status, error },
      status,
      error,
    });
  }

  /** A container connection counts as started only when its engine can be used. */
  announceStarted(providerId: string, connection: ProviderConnection): void {
    if (!isContainerConnection(connection)) {
      this.announce(providerId, connection, 'started');
      return;
    }
    // This also ends the wait of an earlier start, so there is at most one subscription per
    // engine.
    this.announce(providerId, connection, 'starting');
    const engineId = toEngineId(providerId, connection);
    // Nothing is awaited between this check and the subscription, so the engine can't be attached
    // unnoticed in between.
    if (this.engines.isApiAttached(engineId)) {
      this.#announceContainerConnection(providerId, connection, 'started');
      return;
    }
    const subscription = this.engines.onApiAttached(attached => {
      // The event tells of other engines too.
      if (attached !== engineId) return;
      // The wait ends with the first match; attaching the same engine again doesn't announce it a
      // second time.
      this.#stopWaiting(engineId);
      this.#announceContainerConnection(providerId, connection, 'started');
    });
    this.#awaited.set(engineId, subscription);
  }

  #stopWaiting(engineId: string): void {
    this.#awaited.get(engineId)?.dispose();
    this.#awaited.delete(engineId);
  }

  #announceContainerConnection(
    providerId: string,
    { displayName, name, type, endpoint }: ContainerProviderConnection,
    status: ProviderConnectionStatus,
    error?: string,
  ): void {
    // A stand-alone description whose `status()` gives the announced status, even while the
    // connection itself still reports another. An empty display name falls back to the name.
    const connection = {
      displayName: displayName || name,
      name,
      type,
      endpoint,
      status: () => status,
      error,
    };
    const update = { providerId, connection, status, error };
    // The engines' event has to be fired first, so that they have acted before extensions and the
    // general listeners react.
    this.events.beforeDidUpdateContainerConnection.fire(update);
    this.events.didUpdateContainerConnection.fire(update);
    this.changes.announce();
  }
}
