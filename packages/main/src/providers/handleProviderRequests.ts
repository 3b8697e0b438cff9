import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { providers } from '@velkor-desktop/core-api/bridge/providers';
import type { PreflightCheckReporter } from '@velkor-desktop/core-api/preflight-check';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { createLogHandler } from '../ipc/createLogHandler.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { SendToPage } from '../ipc/SendToPage.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import type { BufferedLogger } from './BufferedLogger.ts';
import type { ProviderRegistry } from './ProviderRegistry.ts';

export function handleProviderRequests(
  requests: PageRequests,
  providerRegistry: ProviderRegistry,
  cancellationTokenRegistry: CancellationTokenRegistry,
  send: SendToPage,
): void {
  const { cleanups, installations, lifecycles } = providerRegistry;

  const runPreflightChecks =
    (operation: 'runInstallPreflightChecks' | 'runUpdatePreflightChecks') =>
    (internalId: string, callerId: number): Promise<boolean> => {
      const channel = providers.replyChannel(operation, 'onData');
      const reporter: PreflightCheckReporter = {
        startCheck: status => send(channel, callerId, { type: 'start', status }),
        endCheck: status => send(channel, callerId, { type: 'stop', status }),
      };
      const isUpdate = operation === 'runUpdatePreflightChecks';
      return installations.runPreflightChecks(internalId, reporter, isUpdate);
    };

  const logOf = (internalId: string, connection?: ProviderConnectionInfo): BufferedLogger =>
    connection
      ? providerRegistry.getMatchingConnectionLifecycleContext(internalId, connection).log
      : lifecycles.getMatchingLifecycleContext(internalId).log;
  /** By log: the page that reads along. */
  const readers = new Map<BufferedLogger, number>();
  const endReading = (log: BufferedLogger): void => {
    log.removeLogHandler();
    const callerId = readers.get(log);
    if (callerId !== undefined) send(providers.replyChannel('startReceiveLogs', 'onEnd'), callerId);
    readers.delete(log);
  };

  const handlers: HandlersOf<typeof providers> = {
    getProviderInfos: () => providerRegistry.getProviderInfos(),
    getProviderDetectionChecks: internalId => providerRegistry.getProviderDetectionChecks(internalId),
    onDidUpdateProviderStatus: (internalId, callerId) => {
      const channel = providers.replyChannel('onDidUpdateProviderStatus', 'onData');
      providerRegistry.onDidUpdateProviderStatus(internalId, provider => send(channel, callerId, provider));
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
      const logger = createLogHandler(send, providers.replyChannel('cleanupProviders', 'onData'), loggerId);
      const source =
        tokenId === undefined ? undefined : cancellationTokenRegistry.getCancellationTokenSource(tokenId);
      return cleanups.executeCleanupActions(logger, internalIds, source?.token);
    },

    startReceiveLogs: (internalId, loggerId, connection) => {
      const log = logOf(internalId, connection);
      endReading(log);
      readers.set(log, loggerId);
      const channel = providers.replyChannel('startReceiveLogs', 'onData');
      log.setLogHandler(createLogHandler(send, channel, loggerId));
    },
    stopReceiveLogs: (internalId, connection) => endReading(logOf(internalId, connection)),
  };
  requests.answer(providers, handlers);
}
