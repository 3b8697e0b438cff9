/*
 * Carries out what is asked of a connection by finding the provider and connection and then
 * calling the extension's own lifecycle, factory, auditor or terminal. `#find` resolves and checks
 * start, stop, edit and delete before they have any effect. Start and stop also record their
 * outcome in the connection's infos and announce the status. Failures reach the caller in each
 * case, and most waits on extension code are bound to the life of the provider, so that a hanging
 * extension can't block them for ever.
 */
import type {
  ConnectionFactoryType,
  LifecycleContext,
  Logger,
  ProviderConnection,
  ProviderConnectionLifecycle,
} from '@velkor-desktop/api';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type {
  AuditResult,
  ConnectionParameters,
  ProviderConnectionInfo,
  ProviderConnectionShellDimensions,
} from '@velkor-desktop/core-api/provider-connection-info';
import type { UsageTracker } from '../host/UsageTracker.ts';
import { isKubernetesConnection } from './connectionTypes.ts';
import {
  type ConnectionRef,
  getMatchingConnectionFromProvider,
} from './getMatchingConnectionFromProvider.ts';
import type { ProviderConnections } from './ProviderConnections.ts';
import type { ProviderLookup } from './ProviderLookup.ts';
import type { RegisteredProvider } from './RegisteredProvider.ts';
import { untilDisposed } from './untilDisposed.ts';

export interface ConnectionShell {
  write(data: string): void;
  resize(dimensions: ProviderConnectionShellDimensions): void;
  close(): void;
}

interface ConnectionShellListener {
  onData(data: string): void;
  onError(error: string): void;
  onEnd(): void;
}

/**
 * What an operation needs once `#find` has checked it. `lifecycle` is listed on its own because it
 * is optional on the connection but certain here.
 */
interface FoundConnection {
  provider: RegisteredProvider;
  connection: ProviderConnection;
  context: LifecycleContext;
  lifecycle: ProviderConnectionLifecycle;
}

/**
 * For messages; these differ from the type only for `VM`.
 */
const typeNames: Record<ConnectionFactoryType, string> = {
  container: 'container',
  kubernetes: 'kubernetes',
  vm: 'VM',
};

/** Makes, starts, stops, changes and deletes connections, and opens terminals in them. */
export class ConnectionOperations {
  constructor(
    private readonly providers: ProviderLookup,
    private readonly connections: ProviderConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  async startProviderConnection(internalId: string, wanted: ConnectionRef, logger: Logger): Promise<void> {
    const { provider, connection, context, lifecycle } = this.#find(internalId, wanted, 'start');
    try {
      // Rejects when the provider is disposed of first, so a start that never ends doesn't leave
      // the caller waiting.
      await untilDisposed(provider, lifecycle.start?.(context, logger));
    } catch (error: unknown) {
      const message = this.#rememberError(connection, error);
      // Nothing has been announced up to here, so this is the first that listeners hear of the
      // start: still `starting`, with the reason it got no further.
      this.connections.announcer.announce(provider.id, connection, 'starting', message);
      throw error;
    }
    // Cleared before the announcement, so that whoever reacts to it no longer reads the error of
    // an earlier attempt.
    this.connections.infos.setError(connection, undefined);
    this.connections.announcer.announceStarted(provider.id, connection);
  }

  async stopProviderConnection(internalId: string, wanted: ConnectionRef, logger: Logger): Promise<void> {
    const { provider, connection, context, lifecycle } = this.#find(internalId, wanted, 'stop');
    // First, so that nobody asks an engine that is going away.
    this.connections.announcer.announce(provider.id, connection, 'stopped');
    try {
      await untilDisposed(provider, lifecycle.stop?.(context, logger));
    } catch (error: unknown) {
      console.error(`Can't stop connection ${provider.id}.${connection.name}`, error);
      // `stopped` isn't taken back or announced again. The message is kept in the infos, and
      // storing it triggers the general change announcement.
      this.#rememberError(connection, error);
      throw error;
    }
    this.connections.infos.setError(connection, undefined);
  }

  async editProviderConnection(
    internalId: string,
    wanted: ConnectionRef,
    parameters: ConnectionParameters,
    logger: Logger,
    token?: CancellationToken,
  ): Promise<void> {
    const { provider, connection, context, lifecycle } = this.#find(internalId, wanted, 'edit');
    try {
      // An edit changes neither the remembered error nor the status, so a failure is only logged
      // and passed on.
      await untilDisposed(provider, lifecycle.edit?.(context, parameters, logger, token));
    } catch (error: unknown) {
      console.error(`Can't edit connection ${provider.id}.${connection.name}`, error);
      throw error;
    }
  }

  /** The extension then takes the connection back by itself. */
  async deleteProviderConnection(internalId: string, wanted: ConnectionRef, logger: Logger): Promise<void> {
    const { connection, lifecycle } = this.#find(internalId, wanted, 'delete');
    // Tracked before the extension is called, so attempts that fail are counted too.
    this.telemetry.track('deleteProviderConnection', { name: connection.name });
    // Waits for the extension alone, without `untilDisposed`, and announces nothing itself.
    await lifecycle.delete?.(logger);
  }

  async createProviderConnection(
    type: ConnectionFactoryType,
    internalId: string,
    parameters: ConnectionParameters,
    logger: Logger,
    token?: CancellationToken,
  ): Promise<void> {
    const provider = this.providers.getMatchingProvider(internalId);
    const factory = provider.getConnectionFactory(type);
    // A missing factory and one without `create` are refused with the same message.
    const error = factory?.create
      ? undefined
      : `The provider does not support ${typeNames[type]} connection creation`;
    // Comes before the throw, so that refused attempts are tracked too. The `error` property is
    // present only when there is one, since spreading `undefined` adds nothing.
    if (type === 'container') {
      const { id: providerId, name } = provider;
      this.telemetry.track('createProviderConnection', { providerId, name, ...(error && { error }) });
    }
    if (error) throw new Error(error);
    await untilDisposed(provider, factory?.create?.(parameters, logger, token));
  }

  /** What the provider says to the values of a form. */
  async auditConnectionParameters(
    internalId: string,
    parameters: ConnectionParameters,
  ): Promise<AuditResult> {
    // The auditor belongs to the provider as a whole, so the type of connection plays no part.
    // Without one, the empty list means there are no objections.
    const { connectionAuditor } = this.providers.getMatchingProvider(internalId);
    return connectionAuditor ? connectionAuditor.auditItems(parameters) : { records: [] };
  }

  /** Opens a terminal, which does nothing where the connection is stopped or has none to offer. */
  shellInProviderConnection(
    internalId: string,
    wanted: ProviderConnectionInfo,
    { onData, onError, onEnd }: ConnectionShellListener,
  ): ConnectionShell {
    try {
      const connection = getMatchingConnectionFromProvider(
        this.providers.getMatchingProvider(internalId),
        wanted,
      );
      // Kubernetes connections have no terminal access to read, so they get a terminal without a
      // session.
      const shellAccess = isKubernetesConnection(connection) ? undefined : connection.shellAccess;
      // Goes by the status the caller passed in, not by asking the connection again. Without a
      // session each method of the returned shell does nothing, so callers needn't tell the cases
      // apart.
      const session = wanted.status === 'started' ? shellAccess?.open() : undefined;
      const subscriptions = [
        session?.onData(({ data }) => onData(data)),
        session?.onError(({ error }) => onError(error)),
        session?.onEnd(() => onEnd()),
      ];
      return {
        write: data => session?.write(data),
        resize: dimensions => session?.resize(dimensions),
        close: () => {
          // Unsubscribes before closing, so nothing the session says while it closes reaches the
          // listener, not even its end.
          for (const subscription of subscriptions) subscription?.dispose();
          session?.close();
        },
      };
    } catch (error: unknown) {
      // Covers a failed lookup as well as a failed opening. What goes wrong later in `write` or
      // `resize` isn't tracked here, as those run after this method has returned.
      this.telemetry.track('shellInProviderConnection.error', { error });
      throw error;
    }
  }

  #find(
    internalId: string,
    wanted: ConnectionRef,
    operation: keyof ProviderConnectionLifecycle,
  ): FoundConnection {
    const provider = this.providers.getMatchingProvider(internalId);
    const connection = getMatchingConnectionFromProvider(provider, wanted);
    const { lifecycle } = connection;
    // Checked by name, so a lifecycle that offers `start` but no `stop` passes for the one and is
    // refused for the other. The callers' `?.` therefore doesn't skip a call silently.
    if (!lifecycle?.[operation]) {
      throw new Error(`The container connection does not support ${operation} lifecycle`);
    }
    const context = this.connections.getLifecycleContext(connection);
    return { provider, connection, context, lifecycle };
  }

  /**
   * Returns the stored text, so that a failed start announces the same message that the
   * description shows.
   */
  #rememberError(connection: ProviderConnection, error: unknown): string {
    const message = messageOf(error);
    this.connections.infos.setError(connection, message);
    return message;
  }
}
