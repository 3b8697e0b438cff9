import type {
  AuditResult,
  ConnectionParameters,
  ProviderConnectionInfo,
  ProviderConnectionShellDimensions,
} from '../provider-connection-info.ts';
import { area } from './area.ts';
import { request, stream } from './operation.ts';
import {
  connectionTask,
  type OperationKey,
  type OperationLogCallback,
  operationLog,
} from './operationLog.ts';

const create = () =>
  stream<void>()(
    (
      internalId: string,
      parameters: ConnectionParameters,
      key: OperationKey,
      callback: OperationLogCallback,
      cancellableTokenId?: number,
      /** The page's own number for the form, which leads back to it. */
      taskId?: number,
    ) => ({
      listener: operationLog(key, callback),
      request: loggerId => [internalId, parameters, loggerId, cancellableTokenId, taskId],
    }),
    connectionTask,
  );

const change = () =>
  stream<void>()(
    (
      internalId: string,
      connection: ProviderConnectionInfo,
      key: OperationKey,
      callback: OperationLogCallback,
    ) => ({
      listener: operationLog(key, callback),
      request: loggerId => [internalId, connection, loggerId],
    }),
    connectionTask,
  );

export const providerConnections = area('provider-registry', {
  createContainerProviderConnection: create(),
  createKubernetesProviderConnection: create(),
  createVmProviderConnection: create(),
  auditConnectionParameters: request<[internalId: string, parameters: ConnectionParameters], AuditResult>(),

  startProviderConnectionLifecycle: change(),
  stopProviderConnectionLifecycle: change(),
  deleteProviderConnectionLifecycle: change(),
  editProviderConnectionLifecycle: stream<void>()(
    (
      internalId: string,
      connection: ProviderConnectionInfo,
      parameters: ConnectionParameters,
      key: OperationKey,
      callback: OperationLogCallback,
      cancellableTokenId?: number,
      taskId?: number,
    ) => ({
      listener: operationLog(key, callback),
      request: loggerId => [internalId, connection, parameters, loggerId, cancellableTokenId, taskId],
    }),
    connectionTask,
  ),

  shellInProviderConnection: stream<number>()(
    (
      internalId: string,
      connection: ProviderConnectionInfo,
      onData: (data: string) => void,
      onError: (error: string) => void,
      onEnd: () => void,
    ) => ({
      listener: { onData, onError, onEnd },
      request: callerId => [internalId, connection, callerId],
    }),
  ),
  shellInProviderConnectionSend: request<[callerId: number, data: string], void>(),
  shellInProviderConnectionResize: request<
    [callerId: number, dimensions: ProviderConnectionShellDimensions],
    void
  >(),
  shellInProviderConnectionClose: request<[callerId: number], void>(),
});
