/*
 * Keeps the kubeconfig on disk, the context chosen from it, the monitor that watches the clusters
 * and the services that act on them in step with each other. Opening, rereading and editing the
 * kubeconfig run as queued steps that end in `#take`, which passes the result to the current
 * context, the monitor and the clients, and then sends word of it. The services hold the same
 * `CurrentContext`, so a new kubeconfig reaches them without being handed to them one by one. The
 * constructor connects the parts; `init` then registers the settings, subscribes to changes and
 * starts the first read, and `asyncDispose` ends it.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { KubeconfigUpdateEvent } from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { type Event, EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ContextHealth } from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { Uri } from '@velkor-desktop/core-api/uri';
import type { KubeconfigEditor } from '@velkor-desktop/system/kubeconfig/KubeconfigEditor';
import { inject, injectable } from 'inversify';
import { KeyedQueue } from '../async/KeyedQueue.ts';
import { ExperimentalConfigurationManager } from '../configuration/ExperimentalConfigurationManager.ts';
import { Directories } from '../directories/Directories.ts';
import { createChildEnvironment } from '../exec/createChildEnvironment.ts';
import { FeatureRegistry } from '../features/FeatureRegistry.ts';
import { FileSystemMonitoring } from '../files/FileSystemMonitoring.ts';
import { Host } from '../host/Host.ts';
import { UsageTracker } from '../host/UsageTracker.ts';
import type { Outcome } from '../notifications/notifyOfFailures.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { ProxyService } from '../proxy/ProxyService.ts';
import { ProgressService } from '../tasks/ProgressService.ts';
import { getScrollback } from '../terminals/getScrollback.ts';
import { ClusterClients } from './client/ClusterClients.ts';
import { type ChosenProxy, findClusterProxy } from './client/findClusterProxy.ts';
import type { KubernetesHealths } from './KubernetesHealths.ts';
import { CurrentContext } from './kubeconfig/CurrentContext.ts';
import { Kubeconfig } from './kubeconfig/Kubeconfig.ts';
import { KubeconfigFile } from './kubeconfig/KubeconfigFile.ts';
import { kubernetesConfiguration } from './kubeconfig/kubernetesConfiguration.ts';
import { ContextsManager } from './monitor/ContextsManager.ts';
import { ContextsStateManager } from './monitor/ContextsStateManager.ts';
import { Monitoring } from './monitor/Monitoring.ts';
import { PortForwardService } from './portForwards/PortForwardService.ts';
import { ApiGroups } from './resources/ApiGroups.ts';
import { FirstProject } from './resources/FirstProject.ts';
import { ManifestApplier } from './resources/ManifestApplier.ts';
import { ResourceOperations } from './resources/ResourceOperations.ts';
import { ResourcePaths } from './resources/ResourcePaths.ts';
import { PodRestarts } from './restart/PodRestarts.ts';
import { RemovedObjects } from './restart/RemovedObjects.ts';
import { PodLogs } from './terminals/PodLogs.ts';
import { PodShells } from './terminals/PodShells.ts';

/** Whoever provides this feature shows the clusters in place of the application's own pages. */
const DASHBOARD_FEATURE = 'kubernetes-dashboard';

/** The clusters of the user's kubeconfig, with a service for each thing that can be done with them. */
@injectable()
export class KubernetesClient implements KubernetesHealths {
  readonly current: CurrentContext;
  readonly monitoring: Monitoring;
  readonly apiGroups: ApiGroups;
  readonly resources: ResourceOperations;
  readonly manifests: ManifestApplier;
  readonly logs: PodLogs;
  readonly shells: PodShells;
  readonly restarts: PodRestarts;
  readonly portForwardService: PortForwardService;

  /**
   * Shared by the current context, the monitor and the services that reach a cluster, which is why
   * it is disposed of last.
   */
  readonly #clients: ClusterClients;
  /**
   * Assigned further down in the constructor than the monitor factory that refers to it, so no
   * monitor may report states before that.
   */
  readonly #firstProject: FirstProject;
  readonly #file: KubeconfigFile;
  readonly #defaultPath: string;
  /** The kubeconfig is read and changed one step after the other. */
  readonly #steps = new KeyedQueue();

  /**
   * Fired by `#announce` alone. An edit made here doesn't fire it by itself, it just sends
   * `kubernetes-context-update`.
   */
  readonly #onDidUpdateKubeconfig = new EventEmitter<KubeconfigUpdateEvent>();
  readonly onDidUpdateKubeconfig = this.#onDidUpdateKubeconfig.event;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(FileSystemMonitoring) fileSystemMonitoring: FileSystemMonitoring,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
    @inject(ExperimentalConfigurationManager)
    private readonly experimentalConfigurationManager: Pick<
      ExperimentalConfigurationManager,
      'isExperimentalConfigurationEnabled'
    >,
    @inject(FeatureRegistry)
    private readonly featureRegistry: Pick<FeatureRegistry, 'listFeatures' | 'onFeaturesUpdated'>,
    @inject(ProductConfiguration) product: Pick<ProductConfiguration, 'kubernetes'>,
    @inject(Host) host: Host,
    @inject(Directories) directories: Pick<Directories, 'getDataDirectory'>,
    @inject(ProxyService) proxyService: ChosenProxy,
    @inject(ProgressService) progress: Pick<ProgressService, 'withProgress'>,
  ) {
    const { routesGroup, projectsGroup } = product.kubernetes;
    const paths = new ResourcePaths(routesGroup);
    this.#defaultPath = join(host.homeFolder, '.kube', 'config');
    this.#clients = new ClusterClients({
      // A function, so that the proxy settings are looked up whenever an environment is wanted.
      // While the proxy is off, none is passed, whatever address is still set.
      getEnvironment: () =>
        createChildEnvironment(host, {}, proxyService.isEnabled() ? proxyService.proxy : undefined),
      findProxy: server => findClusterProxy(proxyService, host, server),
    });
    this.#file = new KubeconfigFile(fileSystemMonitoring, this.#defaultPath);
    this.current = new CurrentContext(this.#clients);
    const monitored = { apiSender, clients: this.#clients, paths };
    // The experimental setting is read when the factory is called, so a monitor that is created
    // later can be of the other kind.
    this.monitoring = new Monitoring(() => {
      const monitor = this.#isExperimental
        ? new ContextsManager({ ...monitored, reviewsAccess: true })
        : new ContextsStateManager(monitored);
      // This runs at each change of states, so `goThere` is called repeatedly while the current
      // cluster is reachable and has to bear that. When the current context isn't among the
      // healths, nothing happens.
      monitor.onDidChangeStates(() => {
        const health = monitor.getContextsHealths().find(each => each.contextName === this.current.name);
        if (health?.reachable) this.#firstProject.goThere();
      });
      return monitor;
    });
    this.apiGroups = new ApiGroups(this.current);
    // The namespace it finds comes back through `setCurrentNamespace`, so the monitor follows it
    // and the kubeconfig stays as it is.
    this.#firstProject = new FirstProject(
      this.current,
      this.#clients,
      this.apiGroups,
      projectsGroup,
      namespace => this.setCurrentNamespace(namespace),
    );
    this.resources = new ResourceOperations(this.current, this.#clients, paths, telemetry);
    this.manifests = new ManifestApplier(this.current, this.#clients, telemetry);
    const scrollback = getScrollback(configurationRegistry);
    this.logs = new PodLogs(this.current, paths, telemetry, scrollback);
    this.shells = new PodShells(this.current, paths, scrollback);
    // The folder outlives the application, so that `resume` can finish in a later run what a
    // restart had begun.
    const removed = new RemovedObjects(join(directories.getDataDirectory(), 'kubernetes-restarts'));
    // Takes the kubeconfig from `current` at the time of the call. One that was captured here
    // would be outdated after the first read.
    const findClient = (name: string) => this.#clients.forApplication(this.current.kubeconfig, name);
    this.restarts = new PodRestarts(this.current, findClient, paths, telemetry, removed, progress);
    this.portForwardService = new PortForwardService(this.current, paths, apiSender);
  }

  /**
   * The settings are registered before they are read below, and the subscriptions stand before the
   * first read. With a blank path it returns early: nothing is read or announced, and no restarts
   * are resumed.
   */
  init(): void {
    this.configurationRegistry.registerConfigurations([kubernetesConfiguration(this.#defaultPath)]);
    this.telemetry.track('kubernetesExperimentalMode', { enabled: this.#isExperimental });
    this.#file.onDidChange(type => this.#follow(type));
    // Goes through `#edit`, so it waits its turn behind other changes to the kubeconfig. When it
    // can't be saved, that is just logged.
    this.#clients.onDidRenewLogin(login => {
      this.#edit(editor => editor.renewLogin(login)).catch((error: unknown) => {
        console.error(`Unable to save the renewed login of "${login.user}"`, error);
      });
    });
    this.configurationRegistry.onDidChangeConfiguration(({ key }) => {
      if (key === 'kubernetes.Kubeconfig') {
        // A path that has been cleared leads to the default one here, whereas `init` reads nothing
        // in that case.
        this.#follow('UPDATE', this.#open(this.#configuredPath || this.#defaultPath));
      }
    });
    this.featureRegistry.onFeaturesUpdated(() => this.#monitorUnlessReplaced());
    // The event tells of later updates, so the features that are registered already have to be
    // looked at once by hand.
    this.#monitorUnlessReplaced();
    if (!this.#configuredPath) return;
    // Two chains hang on this one promise: the announcement, and the restarts, which need the
    // kubeconfig that `#take` has given to `current`. Each catches for itself, because a rejection
    // would otherwise go unhandled in the other.
    const opened = this.#open(this.#configuredPath);
    this.#follow('CREATE', opened);
    opened
      .then(() => this.restarts.resume())
      .catch((error: unknown) => console.error('Unable to finish what was being restarted', error));
  }

  /** After each attempt to read the kubeconfig. */
  get onDidReadKubeconfig(): Event<Outcome> {
    return this.#file.onDidRead;
  }

  async setContext(name: string): Promise<void> {
    await this.#edit(editor => editor.setCurrentContext(name));
  }

  async duplicateContext(name: string): Promise<void> {
    await this.#edit(editor => editor.duplicateContext(name));
  }

  /** An empty namespace leaves the context without one. */
  async updateContext(
    contextName: string,
    name: string,
    namespace: string,
    cluster: string,
    user: string,
  ): Promise<void> {
    await this.#edit(editor => editor.updateContext(contextName, { name, namespace, cluster, user }));
  }

  async deleteContext(name: string): Promise<void> {
    await this.#edit(editor => editor.deleteContext(name));
  }

  /** Until another context is current; the kubeconfig keeps its own. */
  async setCurrentNamespace(namespace: string): Promise<void> {
    // Held in memory, without a queued step or a write. The message goes out last, so whoever asks
    // again because of it finds the monitor already moved to the namespace.
    this.current.setNamespace(namespace);
    await this.#updateMonitor();
    this.apiSender.send('kubernetes-context-update');
  }

  getKubeconfig(): Uri {
    return this.#file.uri;
  }

  async setKubeconfig(location: Uri): Promise<void> {
    // Checked first, because `#open` puts an empty kubeconfig in place of the contexts in use when
    // there is nothing to load.
    if (!existsSync(location.fsPath)) throw new Error(`There is no kubeconfig at ${location.fsPath}.`);
    await this.#open(location.fsPath);
    this.#announce('UPDATE');
  }

  /** Reads the kubeconfig again, with all that depends on it. */
  refresh(): Promise<void> {
    return this.#step(async () => {
      const kubeconfig = await this.#file.load();
      // When the load yields nothing, the contexts in use stay as they are, unlike in `#open`.
      if (kubeconfig) await this.#take(kubeconfig);
    });
  }

  /** Only while `kubernetes.statesExperimental` is off. */
  get contextsStates(): ContextsStateManager | undefined {
    const { monitor } = this.monitoring;
    return monitor instanceof ContextsStateManager ? monitor : undefined;
  }

  getContextsHealths(): ContextHealth[] {
    // Also empty while there is no monitor, so an empty list doesn't mean that the kubeconfig has
    // no contexts.
    return this.monitoring.monitor?.getContextsHealths() ?? [];
  }

  /** Waits a while for pods that are being restarted. What the clusters lack by then comes back with the next start. */
  async asyncDispose(): Promise<void> {
    // The file goes first, so that a change on disk starts no new work meanwhile. The clients go
    // last, and by `finally` also when the restarts or the shells fail to end, since a restart
    // still looks up its client there.
    this.#file.dispose();
    this.monitoring.dispose();
    this.portForwardService.dispose();
    this.logs.dispose();
    await Promise.all([this.restarts.asyncDispose(), this.shells.asyncDispose()]).finally(() =>
      this.#clients.dispose(),
    );
  }

  get #isExperimental(): boolean {
    return this.experimentalConfigurationManager.isExperimentalConfigurationEnabled(
      'kubernetes.statesExperimental',
    );
  }

  get #configuredPath(): string {
    const path = this.configurationRegistry.getConfiguration('kubernetes').get<string>('Kubeconfig');
    // A path made of blanks counts as none.
    return path?.trim() ?? '';
  }

  /** What the former file said counts no longer, whatever this one says. */
  #open(path: string): Promise<void> {
    // Opening and loading form one step. Otherwise a queued edit could run in between, with the
    // new path open and the contexts of the former file still in use.
    return this.#step(async () => {
      this.#file.open(path);
      await this.#take((await this.#file.load()) ?? Kubeconfig.empty);
    });
  }

  /**
   * Without `load` it starts a refresh itself; a caller that opens another file passes that
   * promise instead, so the file isn't read twice. Listeners are told after the load has
   * succeeded; a failure is logged and announces nothing. It returns no promise, so event handlers
   * can call it as it is.
   */
  #follow(type: KubeconfigUpdateEvent['type'], load = this.refresh()): void {
    load
      .then(() => this.#announce(type))
      .catch((error: unknown) => {
        console.error(`Error while checking kubeconfig at ${this.#file.uri.fsPath}`, error);
      });
  }

  async #edit(change: (editor: KubeconfigEditor) => void): Promise<void> {
    // The result is taken over within the same step, so the next edit starts from it. If the edit
    // fails, nothing is taken over, no message goes out, and the caller gets the error.
    await this.#step(async () => this.#take(await this.#file.edit(change)));
    this.apiSender.send('kubernetes-context-update');
  }

  #step(step: () => Promise<void>): Promise<void> {
    // All steps share one key, so a step must not await `refresh`, `#open` or `#edit`: it would
    // wait for its own end.
    return this.#steps.run('kubeconfig', step);
  }

  /**
   * The order counts: `#updateMonitor` reads the kubeconfig from `current`, the clients are sorted
   * out once the monitor has moved on, and the message comes when all of them agree.
   */
  async #take(kubeconfig: Kubeconfig): Promise<void> {
    this.current.take(kubeconfig);
    await this.#updateMonitor();
    this.#clients.retain(kubeconfig);
    this.apiSender.send('kubeconfig-update');
  }

  #announce(type: KubeconfigUpdateEvent['type']): void {
    // For example, a setting changed to a path where nothing lies is announced as `DELETE`,
    // although `UPDATE` was passed.
    const location = this.#file.uri;
    // The user may have chosen a file that doesn't exist.
    this.#onDidUpdateKubeconfig.fire({ type: existsSync(location.fsPath) ? type : 'DELETE', location });
    this.apiSender.send('kubernetes-context-update');
  }

  #updateMonitor(): Promise<void> {
    // Just `undefined` means that the kubeconfig's own namespaces hold; an empty namespace is
    // passed on as a choice.
    const { kubeconfig, namespace } = this.current;
    return this.monitoring.update(namespace === undefined ? kubeconfig : kubeconfig.withNamespace(namespace));
  }

  #monitorUnlessReplaced(): void {
    // Runs at each update of the features, so `start` and `stop` are also called when nothing has
    // changed and have to bear it.
    const isWanted = !this.featureRegistry.listFeatures().includes(DASHBOARD_FEATURE);
    const change = isWanted ? this.monitoring.start() : this.monitoring.stop();
    change.catch((error: unknown) => console.error('Unable to start watching the clusters', error));
    const configuration = this.configurationRegistry.getConfiguration('kubernetes');
    // Saves a write of the configuration at updates that don't change who shows the clusters.
    if (configuration.get('useInternalKubernetes') === isWanted) return;
    configuration.update('useInternalKubernetes', isWanted).catch((error: unknown) => {
      console.error('Unable to save who shows the clusters', error);
    });
  }
}
