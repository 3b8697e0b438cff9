/*
 * Condenses the state of all providers and their connections into one status with a text, and
 * keeps the page and the status bar informed of it. `init` subscribes to provider and
 * configuration changes and starts the grace timer; each of these leads to `#update`, which asks
 * `getStatus` for a fresh summary and passes it on. `summarize` does the judging from the provider
 * infos alone, and `getStatus` then softens a critical result while the start lasts. The page can
 * also ask for the status itself, through the handler that `init` installs, and gets the same
 * answer.
 */
import {
  ENHANCED_DASHBOARD_CONFIGURATION_KEY,
  HEALTH_MONITOR_STATUS,
  type HealthMonitorStatus,
  SYSTEM_OVERVIEW_EXPANDED,
} from '@velkor-desktop/core-api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { systemOverview } from '@velkor-desktop/core-api/bridge/systemOverview';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { listConnections } from '@velkor-desktop/core-api/listConnections';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import type { SystemOverviewInfo } from '@velkor-desktop/core-api/system-overview-info';
import { inject, injectable, preDestroy } from 'inversify';
import { ExperimentalConfigurationManager } from '../configuration/ExperimentalConfigurationManager.ts';
import { type IpcHandle, IpcHandleType } from '../ipc/IpcHandle.ts';
import { ProviderRegistry } from '../providers/ProviderRegistry.ts';
import { StatusBarRegistry } from '../statusbar/StatusBarRegistry.ts';
import { enhancedDashboardImage } from './enhancedDashboardImage.ts';

const { HEALTHY, STABLE, PROGRESSING, CRITICAL } = HEALTH_MONITOR_STATUS;

/** How long engines that are just being started may fail without anybody being alarmed. */
const GRACE_PERIOD = 8000;
const ENTRY_ID = 'system-overview-status';
const ISSUES = 'System issues detected';

/** Says in one line how all engines, clusters and machines are. */
@injectable()
export class SystemOverviewStatus {
  /**
   * A copy of the setting, read in `init` and again when its key changes, so that `#update`
   * needn't look it up.
   */
  #isEnhancedDashboard = false;
  /**
   * True until the grace timer fires, and never set back.
   */
  #isStarting = true;
  #graceTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Filled by `init` and emptied by `dispose`.
   */
  readonly #subscriptions: Disposable[] = [];

  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(StatusBarRegistry) private readonly statusBarRegistry: StatusBarRegistry,
    @inject(ProviderRegistry) private readonly providerRegistry: ProviderRegistry,
    @inject(ExperimentalConfigurationManager)
    private readonly experimentalConfiguration: Pick<
      ExperimentalConfigurationManager,
      'isExperimentalConfigurationEnabled'
    >,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(IpcHandleType) private readonly ipcHandle: IpcHandle,
  ) {}

  init(): void {
    this.ipcHandle(systemOverview.channel('getDashboardSystemOverviewStatus'), () => this.getStatus());
    this.#registerSettings();
    // Read here once, because the listener below hears only of later changes.
    this.#readEnhancedDashboard();
    this.#subscriptions.push(
      this.configurationRegistry.onDidChangeConfiguration(({ key }) => {
        if (key !== ENHANCED_DASHBOARD_CONFIGURATION_KEY) return;
        // The copy must be renewed before the next two calls, as both of them use it.
        this.#readEnhancedDashboard();
        this.apiSender.send('enhanced-dashboard-enabled', this.#isEnhancedDashboard);
        this.#update();
      }),
      this.providerRegistry.onDidChange(() => this.#update()),
    );
    // The update is needed even if no provider changes any more: an engine that failed after 3
    // seconds was reported as 'Initializing...', and without this call it would stay so.
    this.#graceTimer = setTimeout(() => {
      this.#isStarting = false;
      this.#update();
    }, GRACE_PERIOD);
  }

  /** What is shown: in the first seconds a failure may still be part of the start. */
  getStatus(): SystemOverviewInfo {
    const status = summarize(this.providerRegistry.getProviderInfos());
    // Only a critical status is held back. Other results, such as 'Starting up...' or a healthy
    // system, are told from the first moment.
    return this.#isStarting && status.status === CRITICAL
      ? { status: PROGRESSING, text: 'Initializing...' }
      : status;
  }

  @preDestroy()
  dispose(): void {
    clearTimeout(this.#graceTimer);
    // `splice(0)` empties the list while handing over its items, so a second call disposes nothing
    // twice.
    for (const subscription of this.#subscriptions.splice(0)) subscription.dispose();
  }

  #readEnhancedDashboard(): void {
    this.#isEnhancedDashboard = this.experimentalConfiguration.isExperimentalConfigurationEnabled(
      ENHANCED_DASHBOARD_CONFIGURATION_KEY,
    );
  }

  /**
   * Sends the status at every call, even if it is the same as before.
   */
  #update(): void {
    const status = this.getStatus();
    this.apiSender.send('dashboard:system-overview-status', status);
    // The entry exists only while both conditions hold. Once the failure is gone or the experiment
    // is switched off, the next update removes it by the same id.
    if (status.status === CRITICAL && this.#isEnhancedDashboard) {
      this.statusBarRegistry.setEntry(ENTRY_ID, {
        alignLeft: true,
        text: status.text || ISSUES,
        tooltip: ISSUES,
        iconClass: 'fas fa-triangle-exclamation',
        command: 'navigateToResources',
      });
    } else {
      this.statusBarRegistry.removeEntry(ENTRY_ID);
    }
  }

  #registerSettings(): void {
    this.configurationRegistry.registerConfigurations([
      {
        id: 'preferences.experimental.enhancedDashboard',
        title: 'Experimental (Enhanced Dashboard)',
        type: 'object',
        properties: {
          [ENHANCED_DASHBOARD_CONFIGURATION_KEY]: {
            description: 'Enhanced dashboard with more features and improved user experience',
            type: 'object',
            default: false,
            experimental: {
              githubDiscussionLink: 'https://code.velkor.example/discussions',
              image: enhancedDashboardImage,
            },
          },
          [SYSTEM_OVERVIEW_EXPANDED]: {
            description: 'Expand the system overview section on the dashboard',
            type: 'boolean',
            default: true,
            hidden: true,
          },
        },
      },
    ]);
  }
}

/**
 * Judges in a fixed order: failed connections first, then changes under way, then running engines.
 * What matches none of these stays at the initial 'Some systems are stopped', which includes an
 * empty list and a started cluster without a started engine.
 */
function summarize(providers: readonly ProviderInfo[]): SystemOverviewInfo {
  const connections = providers.flatMap(listConnections);
  // An empty error text doesn't count as a failure.
  const failed = connections.filter(({ error }) => error);
  // Providers count only where there is no connection that says more.
  const changing: readonly { status: string }[] = connections.length > 0 ? connections : providers;
  // Looks at connections or at providers, never at both. A provider that is 'configuring'
  // therefore goes unnoticed as soon as there is any connection, even a stopped one.
  const isStarting = changing.some(({ status }) => status === 'starting' || status === 'configuring');
  let status: HealthMonitorStatus = STABLE;
  let text = 'Some systems are stopped';
  if (failed.length > 0) {
    // Failed providers add to the count but can't start the alarm. One failed connection and one
    // provider in error make 2, hence 'Multiple errors detected'; a provider in error with no
    // failed connection doesn't get here.
    const failures = failed.length + providers.filter(provider => provider.status === 'error').length;
    status = CRITICAL;
    text = failures > 1 ? 'Multiple errors detected' : 'Error detected';
  } else if (isStarting || changing.some(({ status }) => status === 'stopping')) {
    status = PROGRESSING;
    // When one system starts while another stops, the start is what is told.
    text = isStarting ? 'Starting up...' : 'Stopping...';
  } else if (
    providers.some(({ containerConnections }) =>
      containerConnections.some(({ status }) => status === 'started'),
    )
  ) {
    // One started container connection suffices, whatever the others do.
    status = HEALTHY;
    text = 'All systems operational';
  }
  return { status, text };
}
