/*
 * Keeps the providers by internal id and is the hub that the parts for connections, lifecycles,
 * installations, cleanups and autostarts share. Creating a provider stores it, announces the
 * change, tells the page and subscribes to its later updates. An interval asks lifecycles for
 * their status and compares warnings with those last seen, so that only differences are passed on.
 * Statuses found by polling and those a provider sets itself end in the same notification. The
 * parts call back into the registry to look providers up.
 */
import { inspect } from 'node:util';
import type {
  ConnectionFactoryInfo,
  ProviderContainerConnection,
  ProviderEvent,
  ProviderLifecycle,
  ProviderOptions,
} from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type {
  ProviderDetectionCheck,
  ProviderInfo,
  ProviderStatus,
} from '@velkor-desktop/core-api/provider-info';
import { inject, injectable, preDestroy } from 'inversify';
import { ContainerProviderRegistry } from '../engines/ContainerProviderRegistry.ts';
import { requireDefined } from '../errors/requireDefined.ts';
import { Telemetry } from '../telemetry/Telemetry.ts';
import { getScrollback } from '../terminals/getScrollback.ts';
import { ConnectionEvents } from './ConnectionEvents.ts';
import { ConnectionOperations } from './ConnectionOperations.ts';
import { ConnectionShells } from './ConnectionShells.ts';
import type { ContainerEngines } from './ContainerEngines.ts';
import { createConnectionFactoryInfo } from './createConnectionFactoryInfo.ts';
import { createProviderInfo } from './createProviderInfo.ts';
import {
  type ConnectionRef,
  getMatchingConnectionFromProvider,
} from './getMatchingConnectionFromProvider.ts';
import type { LifecycleContextImpl } from './LifecycleContextImpl.ts';
import { ProviderAutostarts } from './ProviderAutostarts.ts';
import { ProviderChanges } from './ProviderChanges.ts';
import { ProviderCleanups } from './ProviderCleanups.ts';
import { ProviderConnections } from './ProviderConnections.ts';
import { ProviderInstallations } from './ProviderInstallations.ts';
import { ProviderLifecycles } from './ProviderLifecycles.ts';
import { RegisteredProvider } from './RegisteredProvider.ts';
import { StatusReader } from './StatusReader.ts';

/** How often extensions are asked for their statuses, which they don't announce. */
const POLL_INTERVAL = 2000;

/** Keeps the providers that extensions bring, and tells everybody what happens to them and to their connections. */
@injectable()
export class ProviderRegistry {
  /**
   * Only grows, so the internal id of a removed provider is not given to a later one.
   */
  #count = 0;
  /** By internal id. */
  readonly #providers = new Map<string, RegisteredProvider>();
  readonly #statusReader = new StatusReader();
  /**
   * Keyed by lifecycle and not by provider, so a newly registered lifecycle has no last status and
   * its first reading is told. The weak keys let a lifecycle that has been dropped be collected.
   */
  readonly #lastStatuses = new WeakMap<ProviderLifecycle, ProviderStatus>();
  readonly #lastWarnings = new WeakMap<RegisteredProvider, string>();
  /**
   * Starts while the fields are being initialised, before the parts below exist. That works
   * because the first round comes 2000 ms later, after the constructor has finished.
   */
  readonly #timer = setInterval(() => this.#checkProviders(), POLL_INTERVAL);

  readonly connections: ProviderConnections;
  readonly connectionOperations: ConnectionOperations;
  readonly connectionShells: ConnectionShells;
  readonly lifecycles: ProviderLifecycles;
  readonly installations: ProviderInstallations;
  readonly cleanups: ProviderCleanups;
  readonly autostarts: ProviderAutostarts;

  /**
   * Fields are initialised from top to bottom, so this one and the emitters below must stand above
   * the events taken from them.
   */
  readonly #changes = new ProviderChanges();
  /** A provider or one of its connections has come, gone, or changed its state. */
  readonly onDidChange = this.#changes.onDidChange;
  readonly #didUpdateProvider = new EventEmitter<ProviderEvent>();
  readonly onDidUpdateProvider = this.#didUpdateProvider.event;
  readonly #events = new ConnectionEvents();
  readonly onDidRegisterContainerConnection = this.#events.didRegisterContainerConnection.event;
  readonly onDidUnregisterContainerConnection = this.#events.didUnregisterContainerConnection.event;
  readonly onBeforeDidUpdateContainerConnection = this.#events.beforeDidUpdateContainerConnection.event;
  readonly onDidUpdateContainerConnection = this.#events.didUpdateContainerConnection.event;
  readonly onDidUpdateKubernetesConnection = this.#events.didUpdateKubernetesConnection.event;
  readonly onDidSetConnectionFactory = this.#events.didSetConnectionFactory.event;
  readonly onDidUnsetConnectionFactory = this.#events.didUnsetConnectionFactory.event;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(ContainerProviderRegistry) { connections: engines }: { connections: ContainerEngines },
    @inject(Telemetry) private readonly telemetry: Pick<Telemetry, 'track' | 'aggregateTrack'>,
    @inject(IConfigurationRegistry) configurationRegistry: IConfigurationRegistry,
  ) {
    // Comes first because the other connection parts, the lifecycles and the autostarts receive
    // it. The parts also receive the registry itself while it is unfinished, so their constructors
    // should store it and not use it.
    this.connections = new ProviderConnections(this.#changes, this.#events, apiSender, engines, telemetry);
    this.connectionOperations = new ConnectionOperations(this, this.connections, telemetry);
    this.connectionShells = new ConnectionShells(
      this,
      this.connectionOperations,
      this.connections,
      getScrollback(configurationRegistry),
    );
    this.lifecycles = new ProviderLifecycles(
      this,
      this.connections,
      telemetry,
      this.#changes,
      this.#didUpdateProvider,
    );
    this.installations = new ProviderInstallations(this, apiSender, telemetry, configurationRegistry);
    this.cleanups = new ProviderCleanups(this, telemetry);
    this.autostarts = new ProviderAutostarts(this, this.connections.announcer, this.#didUpdateProvider);
  }

  init(): void {
    this.installations.init();
  }

  @preDestroy()
  dispose(): void {
    // Without this the interval would go on polling and keep the registry and its providers in
    // memory.
    clearInterval(this.#timer);
  }

  createProvider(
    extensionId: string,
    extensionDisplayName: string,
    options: ProviderOptions,
  ): RegisteredProvider {
    const internalId = String(this.#count++);
    const provider = new RegisteredProvider(internalId, extensionId, extensionDisplayName, options, this);
    // Stored before the announcement and the message to the page, so whoever reacts to either can
    // already look the provider up.
    this.#providers.set(internalId, provider);
    this.#changes.announce();

    const { name, status, version } = options;
    // A version that is undefined or empty is left out of the tracked data altogether.
    this.telemetry.aggregateTrack('createProviders', { name, status, ...(version && { version }) });
    this.apiSender.send('provider-create', internalId);
    provider.onDidUpdateVersion(() => this.apiSender.send('provider:update-version'));
    // Covers a status set by the extension as well as one that polling passes on through
    // `updateStatus`.
    provider.onDidUpdateStatus(() => this.#statusChanged(provider));
    return provider;
  }

  disposeProvider(provider: RegisteredProvider): void {
    // `delete` answers false when the provider has already gone, so disposing of it again
    // announces and sends nothing.
    if (!this.#providers.delete(provider.internalId)) return;
    this.#changes.announce();
    this.apiSender.send('provider-delete', provider.id);
  }

  /** Every provider, by name from Z to A. */
  getProviderInfos(): ProviderInfo[] {
    // The spread and `map` build a new array, so sorting leaves the order of the stored providers
    // alone. That order matters where the first match counts.
    return [...this.#providers.values()]
      .map(provider => this.toProviderInfo(provider))
      .sort((a, b) => b.name.localeCompare(a.name));
  }

  /**
   * Answers undefined for an unknown id, where `getMatchingProvider` throws.
   */
  getProviderInfo(internalId: string): ProviderInfo | undefined {
    const provider = this.#providers.get(internalId);
    return provider && this.toProviderInfo(provider);
  }

  toProviderInfo(provider: RegisteredProvider): ProviderInfo {
    return createProviderInfo(provider, this);
  }

  /**
   * Being async, it reports an unknown id as a rejected promise and not by throwing at once.
   */
  async getProviderDetectionChecks(internalId: string): Promise<ProviderDetectionCheck[]> {
    return this.getMatchingProvider(internalId).detectionChecks;
  }

  getMatchingProvider(internalId: string): RegisteredProvider {
    return requireDefined(this.#providers.get(internalId), `no provider matching provider id ${internalId}`);
  }

  /** The id by which the page knows the provider that its extension calls so. */
  getMatchingProviderInternalId(providerId: string): string {
    // Provider ids need not be unique. A `Map` keeps the order of insertion, so the oldest living
    // provider wins: with two called `Docker`, `0` is found, and `1` once the first is removed.
    const provider = [...this.#providers.values()].find(({ id }) => id === providerId);
    return requireDefined(provider, `no provider matching provider id ${providerId}`).internalId;
  }

  getConnectionFactories(): ConnectionFactoryInfo[] {
    // Gives one entry for each type whose factory can create, so a provider may appear several
    // times or not at all. A factory that can only initialise is skipped.
    return [...this.#providers.values()].flatMap(provider =>
      (['container', 'kubernetes', 'vm'] as const)
        .filter(type => provider.getConnectionFactory(type)?.create)
        .map(type => createConnectionFactoryInfo(provider, type)),
    );
  }

  /** The container connections of all providers. */
  getContainerConnections(): ProviderContainerConnection[] {
    return [...this.#providers.values()].flatMap(({ id: providerId, containerConnections }) =>
      containerConnections.map(connection => ({ providerId, connection })),
    );
  }

  /** The context in which the connection's extension runs its operations, with their log. */
  getMatchingConnectionLifecycleContext(internalId: string, connection: ConnectionRef): LifecycleContextImpl {
    const provider = this.getMatchingProvider(internalId);
    return this.connections.getLifecycleContext(getMatchingConnectionFromProvider(provider, connection));
  }

  getMatchingProviderLifecycleContextByProviderId(
    providerId: string,
    connection: ConnectionRef,
  ): LifecycleContextImpl {
    const internalId = this.getMatchingProviderInternalId(providerId);
    return this.getMatchingConnectionLifecycleContext(internalId, connection);
  }

  /** Follows the status of one provider for as long as it lives. */
  onDidUpdateProviderStatus(internalId: string, callback: (provider: ProviderInfo) => void): Disposable {
    const provider = this.getMatchingProvider(internalId);
    // The status from the event is spread last, so the callback gets exactly what was announced,
    // whatever the freshly built info says.
    const subscription = provider.onDidUpdateStatus(status =>
      callback({ ...this.toProviderInfo(provider), status }),
    );
    // Tells the listeners of `onDidUpdateProvider` the current status right away. The callback
    // itself is not called until the status next changes.
    this.#didUpdateProvider.fire({ id: internalId, name: provider.name, status: provider.status });
    return subscription;
  }

  #checkProviders(): void {
    // Everything happens in one synchronous pass, so an error that escaped from one provider would
    // keep those behind it from being checked in this round.
    for (const provider of this.#providers.values()) {
      this.#checkStatus(provider);
      this.#checkWarnings(provider);
      this.connections.checkStatuses(provider);
    }
  }

  #checkStatus(provider: RegisteredProvider): void {
    const lifecycle = this.lifecycles.getProviderLifecycle(provider.internalId);
    if (!lifecycle) return;
    const status = this.#statusReader.read(lifecycle);
    // Compared with the last reading and not with the provider's status. If a lifecycle keeps
    // saying `started` while its provider has set itself to `configuring`, polling does not
    // overwrite that.
    if (status === this.#lastStatuses.get(lifecycle)) return;
    this.#lastStatuses.set(lifecycle, status);
    // `updateStatus` stays silent when the status is the same, so a first reading that matches has
    // to be told directly. With `stopped` on both sides this branch runs; with `started` read and
    // `stopped` held, the other one does, and the provider's own event leads to the same method.
    if (status === provider.status) this.#statusChanged(provider);
    else provider.updateStatus(status);
  }

  #checkWarnings(provider: RegisteredProvider): void {
    // An extension may change its list in place, and put anything into it.
    const warnings = inspect(provider.warnings, { depth: null, maxArrayLength: null, maxStringLength: null });
    // The first comparison is with undefined, so even an empty list, written as `[]`, is reported
    // once for each provider.
    if (warnings === this.#lastWarnings.get(provider)) return;
    this.#lastWarnings.set(provider, warnings);
    this.apiSender.send('provider:update-warnings', provider.id);
  }

  #statusChanged({ name }: RegisteredProvider): void {
    this.#changes.announce();
    // Sends the provider's name, whereas the message about warnings carries its id.
    this.apiSender.send('provider:update-status', name);
  }
}
