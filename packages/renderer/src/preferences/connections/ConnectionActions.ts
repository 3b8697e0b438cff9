/*
 * Runs lifecycle calls on connections and publishes, for each connection, whether an action is
 * under way or how it ended. The public methods hand their work to `#run`, which marks the state
 * as in progress, awaits the work, records the outcome and asks for a reload of the providers.
 * From the other side, the provider store feeds `#follow`, which refreshes the known statuses,
 * releases restarts that wait for a stop, and drops finished states whose status has changed. Both
 * sides find each other by the key from `connectionStatusKey`.
 */
import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import type { OperationLogCallback } from '@velkor-desktop/core-api/bridge/operationLog';
import { listConnections } from '@velkor-desktop/core-api/listConnections';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { type Readable, writable } from 'svelte/store';
import { providerInfos } from '../../stores/providerInfos.ts';

export type ConnectionAction = 'start' | 'restart' | 'stop' | 'delete';

/** What the user has last done with a connection. */
export interface ConnectionActionState {
  inProgress: boolean;
  action: ConnectionAction;
  /** The connection's status when the action ended. */
  status?: string;
  error?: string;
}

type States = ReadonlyMap<string, ConnectionActionState>;

/** Connections of one provider may have one name. */
export function connectionStatusKey(
  { internalId }: Pick<ProviderInfo, 'internalId'>,
  connection: ProviderConnectionInfo,
): string {
  const { connectionType, name } = connection;
  // A cluster can have another address after a restart.
  const address = connection.connectionType === 'container' && connection.endpoint.socketPath;
  // The socket path tells container connections with one name apart. For other kinds `address` is
  // false, so provider, type and name have to suffice. JSON keeps the parts distinct whatever
  // characters they contain.
  return JSON.stringify([internalId, connectionType, name, address]);
}

/** Starts, stops and deletes connections. That goes on when the user leaves the page on which it began. */
export class ConnectionActions {
  readonly #states = writable<States>(new Map());
  /** By the keys of the connections; a failure is forgotten when its connection changes. */
  readonly states: Readable<States> = this.#states;
  #statuses = new Map<string, string>();
  /**
   * What ends the wait of a restart, by the key of its connection.
   */
  readonly #stopped = new Map<string, () => void>();

  constructor(providers: Readable<ProviderInfo[]>) {
    providers.subscribe(infos => this.#follow(infos));
  }

  start(provider: ProviderInfo, connection: ProviderConnectionInfo): Promise<void> {
    return this.#run('start', provider, connection, log =>
      window.startProviderConnectionLifecycle(provider.internalId, connection, 'start', log),
    );
  }

  stop(provider: ProviderInfo, connection: ProviderConnectionInfo): Promise<void> {
    return this.#run('stop', provider, connection, log =>
      window.stopProviderConnectionLifecycle(provider.internalId, connection, 'stop', log),
    );
  }

  restart(provider: ProviderInfo, connection: ProviderConnectionInfo): Promise<void> {
    const key = connectionStatusKey(provider, connection);
    return this.#run('restart', provider, connection, async log => {
      await window.stopProviderConnectionLifecycle(provider.internalId, connection, 'restart', log);
      // Asked for before the wait, because the wait ends only when a new status reaches `#follow`.
      // If the stop is rejected, control goes straight to the `catch` in `#run` and nothing is
      // started.
      reloadProviders();
      await this.#whenStopped(key);
      await window.startProviderConnectionLifecycle(provider.internalId, connection, 'restart', log);
    });
  }

  delete(provider: ProviderInfo, connection: ProviderConnectionInfo): Promise<void> {
    return this.#run('delete', provider, connection, log =>
      window.deleteProviderConnectionLifecycle(provider.internalId, connection, 'delete', log),
    );
  }

  async #run(
    action: ConnectionAction,
    provider: ProviderInfo,
    connection: ProviderConnectionInfo,
    work: (log: OperationLogCallback) => Promise<void>,
  ): Promise<void> {
    const key = connectionStatusKey(provider, connection);
    let error: string | undefined;
    this.#set(key, { action, inProgress: true });
    try {
      // Failures arrive in two ways: logged at level 'error' while the call itself may still
      // resolve, or as a rejection. The later one is kept, and it is told through the state, not
      // by rejecting the promise that the caller gets.
      await work((_key, level, [failure] = []) => {
        if (level === 'error') error = failureOf(failure).message;
      });
    } catch (failure: unknown) {
      console.error(`Unable to ${action} connection ${connection.name}`, failure);
      error = failureOf(failure).message;
    }
    // The status is read only now, as later reports are compared with it: a failed stop that ends
    // at 'started' is told while 'started' is reported, and forgotten at 'stopped'.
    this.#set(key, { action, inProgress: false, status: this.#statuses.get(key), error });
    reloadProviders();
  }

  /** Extensions may stop a machine before they say so, or say it before they are done. */
  #whenStopped(key: string): Promise<void> {
    if (!this.#isRunning(key)) return Promise.resolve();
    const { promise, resolve } = Promise.withResolvers<void>();
    this.#stopped.set(key, resolve);
    return promise;
  }

  #isRunning(key: string): boolean {
    // A key without a status counts as not running, so a connection that disappears from the list
    // also ends a wait.
    return ['started', 'stopping'].includes(this.#statuses.get(key) ?? '');
  }

  #follow(providers: readonly ProviderInfo[]): void {
    // Rebuilt as a whole, so that removed connections lose their status. This has to come first,
    // since both steps below read the new statuses.
    this.#statuses = new Map(
      providers.flatMap(provider =>
        listConnections(provider).map(connection => [
          connectionStatusKey(provider, connection),
          connection.status,
        ]),
      ),
    );
    for (const [key, resolve] of this.#stopped) {
      if (this.#isRunning(key)) continue;
      this.#stopped.delete(key);
      resolve();
    }
    // An action in progress stays whatever its connection reports. A finished one stays only while
    // the status is the one it ended with; after a deletion the status is undefined, which drops a
    // state recorded at 'stopped'.
    this.#states.update(
      states =>
        new Map(
          [...states].filter(
            ([key, { inProgress, status }]) => inProgress || status === this.#statuses.get(key),
          ),
        ),
    );
  }

  #set(key: string, state: ConnectionActionState): void {
    this.#states.update(states => new Map(states).set(key, state));
  }
}

/** The main process looks only every few seconds what connections say of themselves. */
function reloadProviders(): void {
  window.dispatchEvent(new CustomEvent('provider-lifecycle-change'));
}

export const connectionActions = new ConnectionActions(providerInfos);
