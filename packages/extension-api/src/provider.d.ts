import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ProviderConnectionStatus } from '@velkor-desktop/core-api/provider-connection-info';
import type {
  ProviderDetectionCheck,
  ProviderImages,
  ProviderLink,
  ProviderStatus,
  ProviderWarning,
} from '@velkor-desktop/core-api/provider-info';
import type {
  Auditor,
  ContainerProviderConnection,
  ContainerProviderConnectionFactory,
  KubernetesProviderConnection,
  KubernetesProviderConnectionFactory,
  LifecycleContext,
  ProviderConnection,
  VmProviderConnection,
  VmProviderConnectionFactory,
} from './connection.d.ts';
import type { DisposableLike } from './events.d.ts';
import type { ImageFiles, ImageFilesProvider, ImageFilesProviderMetadata } from './image-files.d.ts';
import type { Logger } from './logger.d.ts';

export type {
  ProviderDetectionCheck,
  ProviderImages,
  ProviderLink,
  ProviderStatus,
  ProviderWarning as ProviderInformation,
} from '@velkor-desktop/core-api/provider-info';

export interface ProviderOptions {
  /** Begins the ids of the provider's engines. */
  id: string;
  name: string;
  status: ProviderStatus;
  version?: string;
  links?: ProviderLink[];
  /** Paths are relative to the extension's folder. */
  images?: ProviderImages;
  detectionChecks?: ProviderDetectionCheck[];
  warnings?: ProviderWarning[];
  /** Markdown that is shown while the provider has no connection. */
  emptyConnectionMarkdownDescription?: string;
}

/** Starts and stops a provider that is one thing, beside the connections that it has. */
export interface ProviderLifecycle {
  initialize?(context: LifecycleContext): Promise<void>;
  start(context: LifecycleContext): Promise<void>;
  stop(context: LifecycleContext): Promise<void>;
  /** Asked every two seconds, so it must answer at once, from memory. */
  status(): ProviderStatus;
}

export interface CheckResultLink {
  title: string;
  url: string;
}

/** A command of the extension that removes the cause of a failed check. */
export interface CheckResultFixCommand {
  id: string;
  title: string;
}

export interface CheckResult {
  successful: boolean;
  /** A check that fails as a warning doesn't stop the installation. */
  severity?: 'warning' | 'error';
  description?: string;
  /** Introduces the links. */
  docLinksDescription?: string;
  docLinks?: CheckResultLink[];
  fixCommand?: CheckResultFixCommand;
}

/** Looks, before an installation or update, whether the machine is ready for it. */
export interface InstallCheck {
  title: string;
  init?(): Promise<void>;
  execute(): Promise<CheckResult>;
}

export interface ProviderInstallation {
  preflightChecks?(): InstallCheck[];
  install(logger: Logger): Promise<void>;
}

export interface ProviderUpdate {
  /** The version that the update leads to. */
  version: string;
  preflightChecks?(): InstallCheck[];
  update(logger: Logger): Promise<void>;
}

export interface AutostartContext {
  /** Tells the application that the autostart has started this connection. */
  updateContainerConnection(connection: ContainerProviderConnection): void;
}

/** Starts the provider with the application when the user wants it so. */
export interface ProviderAutostart {
  start(logger: Logger, context?: AutostartContext): Promise<void>;
}

export interface ProviderCleanupExecuteOptions {
  logger: Logger;
  token?: CancellationToken;
}

export interface ProviderCleanupAction {
  name: string;
  execute(options: ProviderCleanupExecuteOptions): Promise<void>;
}

/** Removes everything that the provider has on the machine. */
export interface ProviderCleanup {
  getActions(): Promise<ProviderCleanupAction[]>;
}

/** What an extension brings for one kind of engine or cluster. Each registration ends when its result is disposed. */
export interface Provider extends DisposableLike {
  readonly id: string;
  readonly name: string;
  readonly status: ProviderStatus;
  readonly version: string | undefined;
  readonly links: ProviderLink[];
  readonly images: ProviderImages;
  readonly detectionChecks: ProviderDetectionCheck[];
  readonly warnings: ProviderWarning[];

  updateStatus(status: ProviderStatus): void;
  updateVersion(version: string | undefined): void;
  updateDetectionChecks(detectionChecks: ProviderDetectionCheck[]): void;
  updateWarnings(warnings: ProviderWarning[]): void;
  readonly onDidUpdateStatus: Event<ProviderStatus>;
  /** With an empty text when there is no version any more. */
  readonly onDidUpdateVersion: Event<string>;
  readonly onDidUpdateDetectionChecks: Event<ProviderDetectionCheck[]>;
  readonly onDidUpdateWarnings: Event<ProviderWarning[]>;

  setContainerProviderConnectionFactory(
    factory: ContainerProviderConnectionFactory,
    auditor?: Auditor,
  ): Disposable;
  setKubernetesProviderConnectionFactory(
    factory: KubernetesProviderConnectionFactory,
    auditor?: Auditor,
  ): Disposable;
  setVmProviderConnectionFactory(factory: VmProviderConnectionFactory, auditor?: Auditor): Disposable;

  registerContainerProviderConnection(connection: ContainerProviderConnection): Disposable;
  registerKubernetesProviderConnection(connection: KubernetesProviderConnection): Disposable;
  registerVmProviderConnection(connection: VmProviderConnection): Disposable;

  registerLifecycle(lifecycle: ProviderLifecycle): Disposable;
  registerInstallation(installation: ProviderInstallation): Disposable;
  registerUpdate(update: ProviderUpdate): Disposable;
  registerAutostart(autostart: ProviderAutostart): Disposable;
  registerCleanup(cleanup: ProviderCleanup): Disposable;
}

export interface ProviderEvent {
  id: string;
  name: string;
  status: ProviderStatus;
}

export interface RegisterContainerConnectionEvent {
  providerId: string;
  connection: ContainerProviderConnection;
}

export interface UnregisterContainerConnectionEvent {
  providerId: string;
}

export interface UpdateContainerConnectionEvent {
  providerId: string;
  /** Not always the registered object, and then without its lifecycle. */
  connection: ContainerProviderConnection;
  status: ProviderConnectionStatus;
  error?: string;
}

export interface UpdateKubernetesConnectionEvent {
  providerId: string;
  connection: KubernetesProviderConnection;
  status: ProviderConnectionStatus;
  error?: string;
}

export type ConnectionFactoryType = 'container' | 'kubernetes' | 'vm';

/** How new connections of a provider can be made. */
export interface ConnectionFactoryInfo {
  providerId: string;
  type: ConnectionFactoryType;
  creationDisplayName?: string;
  creationButtonTitle?: string;
  emptyConnectionMarkdownDescription?: string;
  images: ProviderImages;
}

export interface UnsetConnectionFactoryEvent {
  providerId: string;
  type: ConnectionFactoryType;
}

export interface ProviderContainerConnection {
  providerId: string;
  connection: ContainerProviderConnection;
}

/** Providers of engines and clusters, and their connections. */
export interface ProviderNamespace {
  createProvider(options: ProviderOptions): Provider;
  getConnectionFactories(): ConnectionFactoryInfo[];
  /** The container connections of all providers. */
  getContainerConnections(): ProviderContainerConnection[];
  getProviderLifecycleContext(providerId: string, connection: ProviderConnection): LifecycleContext;
  createImageFilesProvider(provider: ImageFilesProvider, metadata?: ImageFilesProviderMetadata): ImageFiles;

  readonly onDidUpdateProvider: Event<ProviderEvent>;
  readonly onDidUpdateContainerConnection: Event<UpdateContainerConnectionEvent>;
  readonly onDidUpdateKubernetesConnection: Event<UpdateKubernetesConnectionEvent>;
  readonly onDidRegisterContainerConnection: Event<RegisterContainerConnectionEvent>;
  readonly onDidUnregisterContainerConnection: Event<UnregisterContainerConnectionEvent>;
  readonly onDidSetConnectionFactory: Event<ConnectionFactoryInfo>;
  readonly onDidUnsetConnectionFactory: Event<UnsetConnectionFactoryEvent>;
}
