import { homedir } from 'node:os';
import { join } from 'node:path';
import type { KubeconfigUpdateEvent } from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { KubernetesContext } from '@velkor-desktop/core-api/kubernetes-context';
import type { ContextHealth } from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { Uri } from '@velkor-desktop/core-api/uri';
import { inject, injectable } from 'inversify';
import { ExperimentalConfigurationManager } from '../configuration/ExperimentalConfigurationManager.ts';
import { FeatureRegistry } from '../features/FeatureRegistry.ts';
import { FileSystemMonitoring } from '../files/FileSystemMonitoring.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { UsageTracker } from '../telemetry/UsageTracker.ts';
import { ClusterClients } from './client/ClusterClients.ts';
import type { KubernetesHealths } from './KubernetesHealths.ts';
import { CurrentContext } from './kubeconfig/CurrentContext.ts';
import { KubeconfigFile } from './kubeconfig/KubeconfigFile.ts';
import { kubernetesConfiguration } from './kubeconfig/kubernetesConfiguration.ts';
import { createContextsMonitor } from './monitor/createContextsMonitor.ts';
import { Monitoring } from './monitor/Monitoring.ts';

const DEFAULT_KUBECONFIG_PATH = join(homedir(), '.kube', 'config');

/** Whoever provides this feature shows the clusters in place of the application's own pages. */
const DASHBOARD_FEATURE = 'kubernetes-dashboard';

/** The clusters of the user's kubeconfig. */
@injectable()
export class KubernetesClient implements KubernetesHealths {
  readonly #clients = new ClusterClients();
  readonly #file: KubeconfigFile;
  readonly current = new CurrentContext(this.#clients);
  readonly monitoring: Monitoring;
  #lastRefresh = 0;

  readonly #onDidUpdateKubeconfig = new EventEmitter<KubeconfigUpdateEvent>();
  readonly onDidUpdateKubeconfig = this.#onDidUpdateKubeconfig.event;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(FileSystemMonitoring) fileSystemMonitoring: FileSystemMonitoring,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
    @inject(ExperimentalConfigurationManager)
    private readonly experimentalConfigurationManager: ExperimentalConfigurationManager,
    @inject(FeatureRegistry) private readonly featureRegistry: FeatureRegistry,
    @inject(ProductConfiguration) product: Pick<ProductConfiguration, 'kubernetes'>,
  ) {
    this.#file = new KubeconfigFile(fileSystemMonitoring);
    this.monitoring = new Monitoring(() =>
      createContextsMonitor(this.#isExperimental, {
        apiSender,
        clients: this.#clients,
        routesGroup: product.kubernetes.routesGroup,
      }),
    );
  }

  init(): void {
    this.configurationRegistry.registerConfigurations([kubernetesConfiguration(DEFAULT_KUBECONFIG_PATH)]);
    this.telemetry.track('kubernetesExperimentalMode', { enabled: this.#isExperimental });
    this.#file.onDidChange(type => this.#follow(type));
    this.configurationRegistry.onDidChangeConfiguration(({ key }) => {
      if (key === 'kubernetes.Kubeconfig') this.#open(this.#configuredPath || DEFAULT_KUBECONFIG_PATH);
    });
    this.featureRegistry.onFeaturesUpdated(() => this.#monitorUnlessReplaced());
    this.#monitorUnlessReplaced();
    if (this.#configuredPath) this.#open(this.#configuredPath);
  }

  getDetailedContexts(): KubernetesContext[] {
    const { contexts, clusters, currentContext } = this.current.kubeconfig;
    return contexts.map(context => {
      const cluster = clusters.find(({ name }) => name === context.cluster);
      return {
        ...context,
        currentContext: context.name === currentContext,
        ...(cluster && {
          clusterInfo: {
            name: cluster.name,
            server: cluster.server,
            skipTLSVerify: cluster.skipTLSVerify,
            tlsServerName: cluster.tlsServerName,
          },
        }),
      };
    });
  }

  async setCurrentNamespace(namespace: string): Promise<void> {
    this.current.setNamespace(namespace);
    await this.#updateMonitor();
    this.apiSender.send('kubernetes-context-update');
  }

  getKubeconfig(): Uri {
    return this.#file.uri;
  }

  async setKubeconfig(location: Uri): Promise<void> {
    this.#file.open(location.fsPath);
    await this.refresh();
    this.#announce('UPDATE');
  }

  /** Reads the kubeconfig again, with all that depends on it. */
  async refresh(): Promise<void> {
    const refresh = ++this.#lastRefresh;
    const kubeconfig = await this.#file.load();
    if (!kubeconfig || refresh !== this.#lastRefresh) return;
    this.current.take(kubeconfig);
    await this.#updateMonitor();
    this.#clients.retain(kubeconfig);
    this.apiSender.send('kubeconfig-update');
  }

  getContextsHealths(): ContextHealth[] {
    return this.monitoring.monitor?.getContextsHealths?.() ?? [];
  }

  dispose(): void {
    this.#file.dispose();
    this.monitoring.dispose();
    this.#clients.dispose();
  }

  get #isExperimental(): boolean {
    return this.experimentalConfigurationManager.isExperimentalConfigurationEnabled(
      'kubernetes.statesExperimental',
    );
  }

  get #configuredPath(): string {
    const path = this.configurationRegistry.getConfiguration('kubernetes').get<string>('Kubeconfig');
    return path?.trim() ?? '';
  }

  #open(path: string): void {
    this.#file.open(path);
    this.#follow('UPDATE');
  }

  #follow(type: KubeconfigUpdateEvent['type']): void {
    this.refresh()
      .then(() => this.#announce(type))
      .catch((error: unknown) => {
        console.error(`Unable to follow the kubeconfig at ${this.#file.uri.fsPath}`, error);
      });
  }

  #announce(type: KubeconfigUpdateEvent['type']): void {
    this.#onDidUpdateKubeconfig.fire({ type, location: this.#file.uri });
    this.apiSender.send('kubernetes-context-update');
  }

  #updateMonitor(): Promise<void> {
    const { kubeconfig, namespace } = this.current;
    return this.monitoring.update(namespace === undefined ? kubeconfig : kubeconfig.withNamespace(namespace));
  }

  #monitorUnlessReplaced(): void {
    const isWanted = !this.featureRegistry.listFeatures().includes(DASHBOARD_FEATURE);
    const change = isWanted ? this.monitoring.start() : this.monitoring.stop();
    change.catch((error: unknown) => console.error('Unable to start watching the clusters', error));
    const configuration = this.configurationRegistry.getConfiguration('kubernetes');
    if (configuration.get('useInternalKubernetes') === isWanted) return;
    configuration.update('useInternalKubernetes', isWanted).catch((error: unknown) => {
      console.error('Unable to save who shows the clusters', error);
    });
  }
}
