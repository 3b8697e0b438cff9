/*
 * Keeps a provider object for each registered engine id and finds the client through which an
 * engine can be asked. Registration builds the provider, puts it into the map, starts its watch on
 * the connection and tells the page; the provider calls back when its client comes or goes.
 * Lookups go from an id or a connection to a provider, narrow it to one that has a client, and
 * throw where there is none. A client can go at any moment, so a lookup's result holds for the
 * moment it was made.
 */
import type {
  ContainerProviderConnection,
  Provider,
  UpdateContainerConnectionEvent,
} from '@velkor-desktop/api';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { EngineContainerInfo } from '@velkor-desktop/core-api/container-info';
import {
  type ContainerConnectionRef,
  isSameConnection,
  toEngineId,
} from '@velkor-desktop/core-api/engine-info';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { type Event, EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type Dockerode from 'dockerode';
import { requireDefined } from '../../errors/requireDefined.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import type { LibvelkorApiExtension } from '../client/LibvelkorApiExtension.ts';
import { trackOperation } from '../trackOperation.ts';
import type { EngineEvents } from './EngineEvents.ts';
import { InternalContainerProvider } from './InternalContainerProvider.ts';

/** What the registered connections need of the provider registry. */
interface ContainerConnectionUpdates {
  readonly onBeforeDidUpdateContainerConnection: Event<UpdateContainerConnectionEvent>;
}

/** An internal provider whose engine can be asked. */
export type AttachedProvider = InternalContainerProvider & { readonly api: EngineClient };
type AttachedVelkorProvider = AttachedProvider & { readonly libvelkorApi: LibvelkorApiExtension };

/** The engines that providers have registered, by their ids, in the order of registration. */
export class EngineConnections {
  readonly #providers = new Map<string, InternalContainerProvider>();
  readonly #onApiAttached = new EventEmitter<string>();
  /** Gives the engine's id as soon as the engine can be asked. */
  readonly onApiAttached = this.#onApiAttached.event;

  constructor(
    private readonly apiSender: ApiSender,
    private readonly telemetry: UsageTracker,
    private readonly events: EngineEvents,
  ) {}

  registerContainerConnection(
    { id: providerId, name }: Pick<Provider, 'id' | 'name'>,
    connection: ContainerProviderConnection,
    updates: ContainerConnectionUpdates,
  ): Disposable {
    const id = toEngineId(providerId, connection);
    const provider = new InternalContainerProvider({
      id,
      name,
      connection,
      events: this.events,
      // The provider calls this when it sets up a client or finds its engine stopped, so the page
      // hears of both without asking.
      onDidChange: () => this.announceChange(),
      onDidAttach: () => this.#onApiAttached.fire(id),
    });
    // A second registration under the same id takes the first one's place. Without this, the
    // replaced provider's status timer and event stream would run on beside the new ones.
    this.#providers.get(id)?.dispose();
    this.#providers.set(id, provider);
    // The total is taken after the map is set, so it includes this connection and doesn't rise
    // when an id is registered again.
    this.telemetry.track('registerContainerProviderConnection', {
      name: connection.name,
      type: connection.type,
      total: this.#providers.size,
    });
    // Brings a status in before the provider's own check, which comes every two seconds; `stopped`
    // drops the client at once. Both the provider's id and the connection's name must match, as
    // the event tells of the connections of other providers too.
    const subscription = updates.onBeforeDidUpdateContainerConnection(update => {
      if (update.providerId === providerId && update.connection.name === connection.name) {
        provider.updateStatus(update.status);
      }
    });
    // The first status check runs inside this call and can fire `onApiAttached` before it returns.
    // The provider must therefore be in the map already, or a listener that looks up the id would
    // find nothing.
    provider.start();
    this.announceChange();

    return Disposable.create(() => {
      subscription.dispose();
      provider.dispose();
      // If the id has been registered again meanwhile, the map holds the newer provider, which
      // disposing the older registration must leave in place.
      if (this.#providers.get(id) === provider) this.#providers.delete(id);
      this.announceChange();
    });
  }

  get all(): InternalContainerProvider[] {
    return [...this.#providers.values()];
  }

  get attached(): AttachedProvider[] {
    return this.all.filter(isAttached);
  }

  isApiAttached(engineId: string): boolean {
    return this.#providers.get(engineId)?.api !== undefined;
  }

  /**
   * Providers without a client are left out: their own status check or retry timer connects them.
   */
  reconnectContainerProviders(): void {
    for (const provider of this.attached) provider.setupConnectionAPI();
  }

  dispose(): void {
    for (const provider of this.#providers.values()) provider.dispose();
    this.#providers.clear();
  }

  /** Says in its failures what the engine was looked for. */
  getMatchingProvider(engineId: string, subject: 'engine' | 'container' = 'engine'): AttachedProvider {
    // An unknown id and a known engine without a client fail with different messages, so a caller
    // can tell a wrong id from an engine that isn't running.
    const provider = requireDefined(this.#providers.get(engineId), `no engine matching this ${subject}`);
    if (!isAttached(provider)) throw new Error(`no running provider for the matching ${subject}`);
    return provider;
  }

  getMatchingEngine(engineId: string): EngineClient {
    return this.getMatchingProvider(engineId).api;
  }

  getMatchingVelkorEngine(engineId: string): AttachedVelkorProvider {
    const provider = this.getMatchingProvider(engineId);
    if (!isVelkor(provider)) throw new Error('LibVelkor is not supported by this engine');
    return provider;
  }

  getMatchingVelkorEngineLibVelkor(engineId: string): LibvelkorApiExtension {
    return this.getMatchingVelkorEngine(engineId).libvelkorApi;
  }

  getMatchingContainerProvider(wanted: ContainerConnectionRef): AttachedProvider {
    // Searches in the order of registration and takes the first match. Unlike the lookup by id, an
    // unknown connection and one without a client give the same message.
    const provider = this.all.find(({ connection }) => isSameConnection(connection, wanted));
    if (!provider || !isAttached(provider)) throw new Error('no running provider for the matching container');
    return provider;
  }

  getMatchingEngineFromConnection(connection: ContainerConnectionRef): EngineClient {
    return this.getMatchingContainerProvider(connection).api;
  }

  getFirstRunningVelkorContainerProvider(): AttachedVelkorProvider {
    return requireDefined(this.attached.find(isVelkor), 'No velkor provider with a running engine');
  }

  /** A Velkor engine where there is one. */
  getFirstRunningConnection(): [ContainerConnectionRef, EngineClient] {
    const { attached } = this;
    // With a Docker engine registered first and a Velkor engine second, the second is taken;
    // without any Velkor engine it is the first attached one.
    const provider = requireDefined(
      attached.find(isVelkor) ?? attached[0],
      'No provider with a running engine',
    );
    const { name, endpoint } = provider.connection;
    // Builds a plain reference from the name and the socket path, as the provider's own connection
    // object also carries functions such as `status()`.
    return [{ name, endpoint: { socketPath: endpoint.socketPath } }, provider.api];
  }

  getMatchingContainer(engineId: string, id: string): Dockerode.Container {
    return this.getMatchingEngine(engineId).getContainer(id);
  }

  getMatchingImage(engineId: string, id: string): Dockerode.Image {
    return this.getMatchingEngine(engineId).getImage(id);
  }

  pingContainerEngine(connection: ContainerConnectionRef): Promise<string> {
    // The lookup stands inside the async function so that its throw becomes a rejected promise,
    // just like a failed ping, and passes through `trackOperation`.
    return trackOperation(this.telemetry, 'pingContainerEngine', async () =>
      this.getMatchingEngineFromConnection(connection).ping(),
    );
  }

  /** The engine's own list, as it is. */
  listContainersFromEngine(connection: ContainerConnectionRef): Promise<EngineContainerInfo[]> {
    return trackOperation(this.telemetry, 'listContainersFromEngine', async () =>
      this.getMatchingEngineFromConnection(connection).listContainers({ all: true }),
    );
  }

  /** Lets the page load anew what engines have. */
  announceChange(): void {
    this.apiSender.send('provider-change', {});
  }
}

/**
 * The narrowed type is true at the time of the check only. `api` is a getter, which gives
 * undefined again once the provider disconnects, so take the client out before an `await`.
 */
export function isAttached(provider: InternalContainerProvider): provider is AttachedProvider {
  return provider.api !== undefined;
}

function isVelkor(provider: AttachedProvider): provider is AttachedVelkorProvider {
  return provider.libvelkorApi !== undefined;
}
