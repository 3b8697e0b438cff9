import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { providers } from '@velkor-desktop/core-api/bridge/providers';
import type { PreflightCheckReporter } from '@velkor-desktop/core-api/preflight-check';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { getLogHandler } from '../ipc/getLogHandler.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { PageStream, PageStreams } from '../ipc/PageStreams.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import type { BufferedLogger } from './BufferedLogger.ts';
import type { ProviderRegistry } from './ProviderRegistry.ts';

export function handleProviderRequests(
  requests: PageRequests,
  providerRegistry: ProviderRegistry,
  cancellationTokenRegistry: CancellationTokenRegistry,
  streams: PageStreams,
): void {
  const { cleanups, installations, lifecycles } = providerRegistry;

  const runPreflightChecks =
    (operation: 'runInstallPreflightChecks' | 'runUpdatePreflightChecks') =>
    (internalId: string, callerId: number): Promise<boolean> => {
      const { send } = streams.open(providers, operation, callerId);
      const reporter: PreflightCheckReporter = {
        startCheck: status => send('onData', { type: 'start', status }),
        endCheck: status => send('onData', { type: 'stop', status }),
      };
      const isUpdate = operation === 'runUpdatePreflightChecks';
      return installations.runPreflightChecks(internalId, reporter, isUpdate);
    };

  const logOf = (internalId: string, connection?: ProviderConnectionInfo): BufferedLogger =>
    connection
      ? providerRegistry.getMatchingConnectionLifecycleContext(internalId, connection).log
      : lifecycles.getMatchingLifecycleContext(internalId).log;
  /** By log: the page that reads along. */
  const readers = new Map<BufferedLogger, PageStream<{ onEnd(): void }>>();
  const endReading = (log: BufferedLogger): void => {
    log.removeLogHandler();
    readers.get(log)?.send('onEnd');
    readers.delete(log);
  };

  const handlers: HandlersOf<typeof providers> = {
    getProviderInfos: () => providerRegistry.getProviderInfos(),
    getProviderDetectionChecks: internalId => providerRegistry.getProviderDetectionChecks(internalId),
    onDidUpdateProviderStatus: (internalId, callerId) => {
      const { send, signal } = streams.open(providers, 'onDidUpdateProviderStatus', callerId);
      const subscription = providerRegistry.onDidUpdateProviderStatus(internalId, provider =>
        send('onData', provider),
      );
      signal.addEventListener('abort', () => subscription.dispose());
    },

    runInstallPreflightChecks: runPreflightChecks('runInstallPreflightChecks'),
    runUpdatePreflightChecks: runPreflightChecks('runUpdatePreflightChecks'),
    installProvider: internalId => installations.installProvider(internalId),
    updateProvider: internalId => installations.updateProvider(internalId),
    initializeProvider: internalId => lifecycles.initializeProvider(internalId),
    startProvider: internalId => lifecycles.startProvider(internalId),
    startProviderLifecycle: internalId => lifecycles.startProviderLifecycle(internalId),
    stopProviderLifecycle: internalId => lifecycles.stopProviderLifecycle(internalId),
    cleanupProviders: (internalIds, loggerId, tokenId) => {
      const logger = getLogHandler(streams.open(providers, 'cleanupProviders', loggerId));
      const source =
        tokenId === undefined ? undefined : cancellationTokenRegistry.getCancellationTokenSource(tokenId);
      return cleanups.executeCleanupActions(logger, internalIds, source?.token);
    },

    startReceiveLogs: (internalId, loggerId, connection) => {
      const log = logOf(internalId, connection);
      endReading(log);
      const reader = streams.open(providers, 'startReceiveLogs', loggerId);
      readers.set(log, reader);
      log.setLogHandler(getLogHandler(reader));
      reader.signal.addEventListener('abort', () => {
        if (readers.get(log) === reader) endReading(log);
      });
    },
    stopReceiveLogs: (internalId, connection) => endReading(logOf(internalId, connection)),
  };
  requests.answer(providers, handlers);
}
