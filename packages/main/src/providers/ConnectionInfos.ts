/*
 * Builds plain descriptions from connection objects, adding what the objects don't hold
 * themselves: the last remembered error and a registration id. Both are kept in weak maps by
 * object identity, so they last as long as the connection object and don't pass to another one of
 * the same name. `setError` is the way in for errors, and the descriptions read them back.
 */
import { randomUUID } from 'node:crypto';
import type {
  ContainerProviderConnection,
  KubernetesProviderConnection,
  ProviderConnection,
  VmProviderConnection,
} from '@velkor-desktop/api';
import type {
  ProviderConnectionInfo,
  ProviderContainerConnectionInfo,
  ProviderKubernetesConnectionInfo,
  ProviderVmConnectionInfo,
} from '@velkor-desktop/core-api/provider-connection-info';
import { isContainerConnection, isKubernetesConnection } from './connectionTypes.ts';
import type { ProviderChanges } from './ProviderChanges.ts';
import type { StatusReader } from './StatusReader.ts';

/**
 * The order here is also the order of `lifecycleMethods` in each description.
 */
const lifecycleMethods = ['delete', 'start', 'stop', 'edit'] as const;

/** Describes connections, with what went wrong when they were last started or stopped. */
export class ConnectionInfos {
  readonly #errors = new WeakMap<ProviderConnection, string>();
  readonly #registrationIds = new WeakMap<ProviderConnection, string>();

  constructor(
    private readonly changes: ProviderChanges,
    private readonly statusReader: StatusReader,
  ) {}

  /** Remembers the failure of a connection, or that there is none any more. */
  setError(connection: ProviderConnection, error?: string): void {
    // Only `undefined` clears the error; an empty string would be stored as one.
    if (error === undefined) this.#errors.delete(connection);
    else this.#errors.set(connection, error);
    // Announced after the map has changed, so whoever then asks for a description gets the new
    // state.
    this.changes.announce();
  }

  getProviderConnectionInfo(connection: ProviderConnection): ProviderConnectionInfo {
    if (isContainerConnection(connection)) return this.getProviderContainerConnectionInfo(connection);
    if (isKubernetesConnection(connection)) return this.getProviderKubernetesConnectionInfo(connection);
    // What is neither a container nor a Kubernetes connection is taken for a VM.
    return this.getProviderVmConnectionInfo(connection);
  }

  getProviderContainerConnectionInfo(
    connection: ContainerProviderConnection,
  ): ProviderContainerConnectionInfo {
    const { name, displayName = name, type, endpoint, shellAccess, vmType, vmTypeDisplayName } = connection;
    // The id is drawn when the connection is first described and then reused, so repeated
    // descriptions of one object can be matched.
    const registrationId = this.#registrationIds.get(connection) ?? randomUUID();
    this.#registrationIds.set(connection, registrationId);
    // Of the terminal access only its existence is told, not the object. A `vmType` of `a` without
    // a display name becomes `{ id: 'a', name: 'a' }`, and an empty one becomes `undefined`.
    return {
      ...this.#describe(connection),
      connectionType: 'container',
      registrationId,
      displayName,
      type,
      endpoint: { socketPath: endpoint.socketPath },
      shellAccess: shellAccess !== undefined,
      vmType: vmType ? { id: vmType, name: vmTypeDisplayName ?? vmType } : undefined,
    };
  }

  getProviderKubernetesConnectionInfo(
    connection: KubernetesProviderConnection,
  ): ProviderKubernetesConnectionInfo {
    const { apiURL } = connection.endpoint;
    return { ...this.#describe(connection), connectionType: 'kubernetes', endpoint: { apiURL } };
  }

  getProviderVmConnectionInfo(connection: VmProviderConnection): ProviderVmConnectionInfo {
    const shellAccess = connection.shellAccess !== undefined;
    return { ...this.#describe(connection), connectionType: 'vm', shellAccess };
  }

  #describe(connection: ProviderConnection) {
    const { name, lifecycle } = connection;
    // A lifecycle with `start` and `delete` gives `['delete', 'start']`. Without a lifecycle the
    // list is empty, so all four flags are false, while `lifecycleMethods` below is `undefined`
    // rather than empty.
    const methods = lifecycleMethods.filter(method => lifecycle?.[method]);
    // An error reported by the connection itself goes before the remembered one, so clearing the
    // latter doesn't hide it.
    return {
      name,
      status: this.statusReader.read(connection),
      error: connection.error ?? this.#errors.get(connection),
      lifecycleMethods: lifecycle && methods,
      canStart: methods.includes('start'),
      canStop: methods.includes('stop'),
      canEdit: methods.includes('edit'),
      canDelete: methods.includes('delete'),
    };
  }
}
