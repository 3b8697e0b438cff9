import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { providers } from '@velkor-desktop/core-api/bridge/providers';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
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
  /** Those that the page reads along, by where they are: a connection can be gone when the page leaves its log. */
  const readings = new Map<string, { log: BufferedLogger; reader: PageStream<{ onEnd(): void }> }>();
  const placeOf = (internalId: string, connection?: ProviderConnectionInfo): string =>
    [internalId, connection?.connectionType, connection?.name].join('/');
  const endReading = (place: string): void => {
    const reading = readings.get(place);
    readings.delete(place);
    reading?.log.removeLogHandler();
    reading?.reader.send('onEnd');
  };

  const handlers: HandlersOf<typeof providers> = {
    getProviderInfos: () => providerRegistry.getProviderInfos(),
    getProviderDetectionChecks: internalId => providerRegistry.getProviderDetectionChecks(internalId),
    onDidUpdateProviderStatus: (internalId, callerId) => {
      const { send, signal } = streams.open(providers, 'onDidUpdateProviderStatus', callerId);
      const subscriptions = Disposable.from(
        providerRegistry.onDidUpdateProviderStatus(internalId, provider => send('onData', provider)),
        providerRegistry.getMatchingProvider(internalId).onDidDispose(() => send('onEnd')),
      );
      signal.addEventListener('abort', () => subscriptions.dispose());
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
      const place = placeOf(internalId, connection);
      endReading(place);
      const reader = streams.open(providers, 'startReceiveLogs', loggerId);
      readings.set(place, { log, reader });
      log.setLogHandler(getLogHandler(reader));
      reader.signal.addEventListener('abort', () => {
        if (readings.get(place)?.reader === reader) endReading(place);
      });
    },
    stopReceiveLogs: (internalId, connection) => endReading(placeOf(internalId, connection)),
  };
  requests.answer(providers, handlers);
}
