import type {
  PreflightCheckReporter,
  PreflightCheckResult,
  PreflightCheckStart,
} from '../preflight-check.ts';
import type { ProviderConnectionInfo } from '../provider-connection-info.ts';
import type { ProviderDetectionCheck, ProviderInfo } from '../provider-info.ts';
import { area } from './area.ts';
import { request, stream } from './operation.ts';
import { type OperationKey, type OperationLogCallback, operationLog } from './operationLog.ts';

type Provider = [internalId: string];

type PreflightCheckUpdate =
  { type: 'start'; status: PreflightCheckStart } | { type: 'stop'; status: PreflightCheckResult };

/** Resolves with whether the checks allow to go on. */
function preflightChecks(updates: string) {
  return stream<boolean>()(
    (internalId: string, reporter: PreflightCheckReporter) => ({
      listener: {
        onData: ({ type, status }: PreflightCheckUpdate) =>
          type === 'start' ? reporter.startCheck(status) : reporter.endCheck(status),
      },
      request: callerId => [internalId, callerId],
    }),
    { family: 'preflightChecks', replies: { onData: updates }, until: 'settled' },
  );
}

export const providers = area('provider-registry', {
  getProviderInfos: request<[], ProviderInfo[]>(),
  getProviderDetectionChecks: request<Provider, ProviderDetectionCheck[]>(),
  onDidUpdateProviderStatus: stream<void>()(
    (internalId: string, callback: (provider: ProviderInfo) => void) => ({
      // The end, with the provider's own, only lets the bridge forget the callback.
      listener: { onData: callback, onEnd: () => {} },
      request: callerId => [internalId, callerId],
    }),
  ),

  runInstallPreflightChecks: preflightChecks('provider-registry:installPreflightChecksUpdate'),
  runUpdatePreflightChecks: preflightChecks('provider-registry:updatePreflightChecksUpdate'),
  installProvider: request<Provider, void>(),
  updateProvider: request<Provider, void>(),
  initializeProvider: request<Provider, void>(),
  startProvider: request<Provider, void>(),
  startProviderLifecycle: request<Provider, void>(),
  stopProviderLifecycle: request<Provider, void>(),
  /** Without ids every provider cleans up. */
  cleanupProviders: stream<void>()(
    (
      internalIds: string[],
      key: OperationKey,
      callback: OperationLogCallback,
      cancellableTokenId?: number,
    ) => ({
      listener: operationLog(key, callback),
      request: loggerId => [internalIds, loggerId, cancellableTokenId],
    }),
    { name: 'cleanup', until: 'settled' },
  ),

  /** Gets the log of a provider, or of one of its connections, from its beginning. Only the last caller gets it. */
  startReceiveLogs: stream<void>()(
    (
      internalId: string,
      log: (values: unknown[]) => void,
      warn: (values: unknown[]) => void,
      error: (values: unknown[]) => void,
      connection?: ProviderConnectionInfo,
    ) => ({
      listener: {
        ...operationLog('', (_key, level, values = []) => {
          if (level !== 'finish') ({ log, warn, error })[level](values);
        }),
        // Only lets the bridge forget the callbacks.
        onEnd: () => {},
      },
      request: loggerId => [internalId, loggerId, connection],
    }),
  ),
  stopReceiveLogs: request<[internalId: string, connection?: ProviderConnectionInfo], void>(),
});
