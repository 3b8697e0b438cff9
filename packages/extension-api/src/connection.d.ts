import type { ContainerConnectionRef, EngineType } from '@velkor-desktop/core-api/engine-info';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type {
  AuditResult,
  ConnectionParameters,
  ProviderConnectionShellDimensions,
  ProviderConnectionStatus,
} from '@velkor-desktop/core-api/provider-connection-info';
import type { Logger } from './logger.d.ts';

export type { ContainerConnectionRef, EngineType } from '@velkor-desktop/core-api/engine-info';
export type {
  AuditRecord,
  AuditResult,
  ConnectionParameters,
  ConnectionParameters as AuditRequestItems,
  ProviderConnectionShellDimensions,
  ProviderConnectionStatus,
} from '@velkor-desktop/core-api/provider-connection-info';

/** What a lifecycle operation works with. The application keeps the log's lines and shows them to the user. */
export interface LifecycleContext {
  readonly log: Logger;
}

/** What the user can do with a connection: the application offers the operations that are there. */
export interface ProviderConnectionLifecycle {
  start?(context: LifecycleContext, logger?: Logger): Promise<void>;
  stop?(context: LifecycleContext, logger?: Logger): Promise<void>;
  edit?(
    context: LifecycleContext,
    parameters: ConnectionParameters,
    logger?: Logger,
    token?: CancellationToken,
  ): Promise<void>;
  /** Leaves the removal of the connection itself to the extension, which disposes its registration. */
  delete?(logger?: Logger): Promise<void>;
}

export interface ProviderConnectionShellAccessData {
  data: string;
}

export interface ProviderConnectionShellAccessError {
  error: string;
}

/** An open terminal on the machine behind a connection. */
export interface ProviderConnectionShellAccessSession {
  readonly onData: Event<ProviderConnectionShellAccessData>;
  readonly onError: Event<ProviderConnectionShellAccessError>;
  readonly onEnd: Event<void>;
  write(data: string): void;
  resize(dimensions: ProviderConnectionShellDimensions): void;
  close(): void;
}

export interface ProviderConnectionShellAccess {
  open(): ProviderConnectionShellAccessSession;
}

interface Connection {
  readonly name: string;
  /**
   * Asked every two seconds, so it must answer at once, from memory. Nothing once the connection has gone away.
   */
  status(): ProviderConnectionStatus | undefined;
  readonly lifecycle?: ProviderConnectionLifecycle;
  /** What is wrong with the connection. */
  readonly error?: string;
}

/** A container engine behind a unix socket or a Windows named pipe. */
export interface ContainerProviderConnection extends Connection, Readonly<ContainerConnectionRef> {
  readonly name: string;
  /** Shown in place of the name. */
  readonly displayName?: string;
  readonly type: EngineType;
  readonly shellAccess?: ProviderConnectionShellAccess;
  /** The kind of virtual machine that the engine runs in. */
  readonly vmType?: string;
  readonly vmTypeDisplayName?: string;
}

/** A Kubernetes cluster. */
export interface KubernetesProviderConnection extends Connection {
  readonly endpoint: { readonly apiURL: string };
}

/** A virtual machine without an engine of its own. */
export interface VmProviderConnection extends Connection {
  readonly endpoint?: undefined;
  readonly shellAccess?: ProviderConnectionShellAccess;
}

export type ProviderConnection =
  ContainerProviderConnection | KubernetesProviderConnection | VmProviderConnection;

/** Makes new connections from the values of a form, whose settings the extension's manifest declares. */
interface ConnectionFactory {
  /** Prepares the machine for connections of this kind. */
  initialize?(): Promise<void>;
  create?(parameters: ConnectionParameters, logger?: Logger, token?: CancellationToken): Promise<void>;
  /** Names what is created, such as "Kind cluster". */
  creationDisplayName?: string;
  creationButtonTitle?: string;
}

export interface ContainerProviderConnectionFactory extends ConnectionFactory {}
export interface KubernetesProviderConnectionFactory extends ConnectionFactory {}
export interface VmProviderConnectionFactory extends ConnectionFactory {}

/** Judges the values of a creation form while the user enters them. */
export interface Auditor {
  auditItems(parameters: ConnectionParameters): Promise<AuditResult>;
}
