import type {
  Auditor,
  ConnectionFactoryType,
  ContainerProviderConnection,
  ContainerProviderConnectionFactory,
  KubernetesProviderConnection,
  KubernetesProviderConnectionFactory,
  Provider,
  ProviderAutostart,
  ProviderCleanup,
  ProviderConnection,
  ProviderInstallation,
  ProviderLifecycle,
  ProviderOptions,
  ProviderUpdate,
  VmProviderConnection,
  VmProviderConnectionFactory,
} from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type {
  ProviderDetectionCheck,
  ProviderImages,
  ProviderLink,
  ProviderStatus,
  ProviderWarning,
} from '@velkor-desktop/core-api/provider-info';
import { createConnectionFactoryInfo } from './createConnectionFactoryInfo.ts';
import type { ProviderRegistry } from './ProviderRegistry.ts';

export type ConnectionFactory =
  ContainerProviderConnectionFactory | KubernetesProviderConnectionFactory | VmProviderConnectionFactory;

/** What an extension brings for one kind of engine or cluster, and what the application knows of it. */
export class RegisteredProvider implements Provider {
  #status: ProviderStatus;
  #version: string | undefined;
  #detectionChecks: ProviderDetectionCheck[];
  #warnings: ProviderWarning[];
  readonly links: ProviderLink[];
  readonly images: ProviderImages;

  readonly #containerConnections = new Set<ContainerProviderConnection>();
  readonly #kubernetesConnections = new Set<KubernetesProviderConnection>();
  readonly #vmConnections = new Set<VmProviderConnection>();
  readonly #registrations = new Set<Disposable>();
  readonly #connectionFactories = new Map<ConnectionFactoryType, ConnectionFactory>();
  #connectionAuditor: Auditor | undefined;
  #isDisposed = false;

  readonly #onDidUpdateStatus = new EventEmitter<ProviderStatus>();
  readonly onDidUpdateStatus = this.#onDidUpdateStatus.event;
  readonly #onDidUpdateVersion = new EventEmitter<string>();
  readonly onDidUpdateVersion = this.#onDidUpdateVersion.event;
  readonly #onDidUpdateDetectionChecks = new EventEmitter<ProviderDetectionCheck[]>();
  readonly onDidUpdateDetectionChecks = this.#onDidUpdateDetectionChecks.event;
  readonly #onDidUpdateWarnings = new EventEmitter<ProviderWarning[]>();
  readonly onDidUpdateWarnings = this.#onDidUpdateWarnings.event;
  readonly #onDidDispose = new EventEmitter();
  readonly onDidDispose = this.#onDidDispose.event;

  constructor(
    readonly internalId: string,
    readonly extensionId: string,
    readonly extensionDisplayName: string,
    private readonly providerOptions: ProviderOptions,
    private readonly registry: ProviderRegistry,
  ) {
    this.#status = providerOptions.status;
    this.#version = providerOptions.version;
    this.#detectionChecks = providerOptions.detectionChecks ?? [];
    this.#warnings = providerOptions.warnings ?? [];
    this.links = providerOptions.links ?? [];
    this.images = providerOptions.images ?? {};
  }

  get id(): string {
    return this.providerOptions.id;
  }

  get name(): string {
    return this.providerOptions.name;
  }

  get emptyConnectionMarkdownDescription(): string | undefined {
    return this.providerOptions.emptyConnectionMarkdownDescription;
  }

  get status(): ProviderStatus {
    return this.#status;
  }

  /** Listeners that read the provider's status still find the old one. */
  updateStatus(status: ProviderStatus): void {
    if (status !== this.#status) this.#onDidUpdateStatus.fire(status);
    this.#status = status;
  }

  get version(): string | undefined {
    return this.#version;
  }

  updateVersion(version: string | undefined): void {
    if (version !== this.#version) this.#onDidUpdateVersion.fire(version ?? '');
    this.#version = version;
  }

  get detectionChecks(): ProviderDetectionCheck[] {
    return this.#detectionChecks;
  }

  updateDetectionChecks(detectionChecks: ProviderDetectionCheck[]): void {
    this.#detectionChecks = detectionChecks;
    this.#onDidUpdateDetectionChecks.fire(detectionChecks);
  }

  get warnings(): ProviderWarning[] {
    return this.#warnings;
  }

  updateWarnings(warnings: ProviderWarning[]): void {
    this.#warnings = warnings;
    this.#onDidUpdateWarnings.fire(warnings);
  }

  get containerConnections(): ContainerProviderConnection[] {
    return [...this.#containerConnections];
  }

  get kubernetesConnections(): KubernetesProviderConnection[] {
    return [...this.#kubernetesConnections];
  }

  get vmConnections(): VmProviderConnection[] {
    return [...this.#vmConnections];
  }

  /** Those of every type. */
  get connections(): ProviderConnection[] {
    return [...this.#containerConnections, ...this.#kubernetesConnections, ...this.#vmConnections];
  }

  registerContainerProviderConnection(connection: ContainerProviderConnection): Disposable {
    requireEndpoint(connection, 'socketPath');
    return this.#registerConnection(this.#containerConnections, connection);
  }

  registerKubernetesProviderConnection(connection: KubernetesProviderConnection): Disposable {
    requireEndpoint(connection, 'apiURL');
    return this.#registerConnection(this.#kubernetesConnections, connection);
  }

  registerVmProviderConnection(connection: VmProviderConnection): Disposable {
    return this.#registerConnection(this.#vmConnections, connection);
  }

  #registerConnection<Connection extends ProviderConnection>(
    connections: Set<Connection>,
    connection: Connection,
  ): Disposable {
    // Everybody who hears of the connection asks for it.
    if (typeof connection.status !== 'function') {
      throw new TypeError(
        `The connection "${connection.name}" can't be registered without a status function`,
      );
    }
    if (this.#isDisposed) return Disposable.noop;
    connections.add(connection);
    const registered = this.registry.connections.register(this, connection);
    return this.#own(
      Disposable.create(() => {
        connections.delete(connection);
        registered.dispose();
      }),
    );
  }

  #own(registered: Disposable): Disposable {
    const registration = Disposable.create(() => {
      this.#registrations.delete(registration);
      registered.dispose();
    });
    if (this.#isDisposed) registration.dispose();
    else this.#registrations.add(registration);
    return registration;
  }

  /** The way to make new connections of the type. */
  getConnectionFactory(type: ConnectionFactoryType): ConnectionFactory | undefined {
    return this.#connectionFactories.get(type);
  }

  /** Judges the values for a new connection of whatever type. */
  get connectionAuditor(): Auditor | undefined {
    return this.#connectionAuditor;
  }

  setContainerProviderConnectionFactory(
    factory: ContainerProviderConnectionFactory,
    auditor?: Auditor,
  ): Disposable {
    return this.#setConnectionFactory('container', factory, auditor);
  }

  setKubernetesProviderConnectionFactory(
    factory: KubernetesProviderConnectionFactory,
    auditor?: Auditor,
  ): Disposable {
    return this.#setConnectionFactory('kubernetes', factory, auditor);
  }

  setVmProviderConnectionFactory(factory: VmProviderConnectionFactory, auditor?: Auditor): Disposable {
    return this.#setConnectionFactory('vm', factory, auditor);
  }

  #setConnectionFactory(
    type: ConnectionFactoryType,
    factory: ConnectionFactory,
    auditor: Auditor | undefined,
  ): Disposable {
    this.#connectionFactories.set(type, factory);
    this.#connectionAuditor = auditor;
    const { events } = this.registry.connections;
    events.didSetConnectionFactory.fire(createConnectionFactoryInfo(this, type));
    return Disposable.create(() => {
      // Another one may have taken its place.
      if (this.#connectionFactories.get(type) !== factory) return;
      this.#connectionFactories.delete(type);
      this.#connectionAuditor = undefined;
      events.didUnsetConnectionFactory.fire({ providerId: this.id, type });
    });
  }

  registerLifecycle(lifecycle: ProviderLifecycle): Disposable {
    return this.#own(this.registry.lifecycles.register(this, lifecycle));
  }

  registerInstallation(installation: ProviderInstallation): Disposable {
    return this.#own(this.registry.installations.registerInstallation(this, installation));
  }

  registerUpdate(update: ProviderUpdate): Disposable {
    return this.#own(this.registry.installations.registerUpdate(this, update));
  }

  registerAutostart(autostart: ProviderAutostart): Disposable {
    return this.#own(this.registry.autostarts.register(this, autostart));
  }

  /** Stays when the provider goes: what its extension has left on the machine can be removed later, too. */
  registerCleanup(cleanup: ProviderCleanup): Disposable {
    return this.registry.cleanups.register(this, cleanup);
  }

  /** Takes along what the extension has registered here: it may have kept none of that, and would stay in memory. */
  dispose(): void {
    this.#isDisposed = true;
    for (const registration of this.#registrations) registration.dispose();
    this.registry.disposeProvider(this);
    this.#onDidDispose.fire();
  }
}

/** Without it nobody knows what the connection leads to, nor of which kind it is. */
function requireEndpoint({ name, endpoint }: ProviderConnection, field: string): void {
  if (!endpoint || !(field in endpoint)) {
    throw new TypeError(`The connection "${name}" can't be registered without an endpoint.${field}`);
  }
}
