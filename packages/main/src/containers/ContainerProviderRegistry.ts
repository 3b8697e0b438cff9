/*
 * Gathers the methods of the separate engine services on one injectable object. The base class
 * builds the services in its constructor, and then the fields here are set, each to a member of a
 * service. A call to `listPods`, say, runs directly in `listings`, with no logic of this class in
 * between. What remains here is the start and the end: `init` registers the settings of the time
 * limit, and `dispose` passes the end on to the attachments and the connections.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { inject, injectable, optional, preDestroy } from 'inversify';
import { Host } from '../host/Host.ts';
import { UsageTracker } from '../telemetry/UsageTracker.ts';
import { EngineServices } from './EngineServices.ts';
import { RegistryCredentials } from './RegistryCredentials.ts';

/** The one way to the container engines, for the page, the extensions and other services. */
@injectable()
export class ContainerProviderRegistry extends EngineServices {
  /**
   * These two are taken over as they are, without `bind`. They are read once, while the registry
   * is constructed, so a later replacement in the service would not show here.
   */
  readonly onEvent = this.events.onEvent;
  readonly onApiAttached = this.connections.onApiAttached;

  /**
   * Field initialisers of a subclass run when `super()` has returned, so `this.connections` exists
   * by now. `bind` keeps the service as `this` even when the method is handed on by itself, as
   * `handleContainerRequests` does with `registry.shellInContainer`.
   */
  readonly registerContainerConnection = this.connections.registerContainerConnection.bind(this.connections);
  readonly isApiAttached = this.connections.isApiAttached.bind(this.connections);
  readonly reconnectContainerProviders = this.connections.reconnectContainerProviders.bind(this.connections);
  readonly getMatchingEngine = this.connections.getMatchingEngine.bind(this.connections);
  readonly getMatchingVelkorEngine = this.connections.getMatchingVelkorEngine.bind(this.connections);
  readonly getMatchingVelkorEngineLibVelkor = this.connections.getMatchingVelkorEngineLibVelkor.bind(
    this.connections,
  );
  readonly getMatchingContainerProvider = this.connections.getMatchingContainerProvider.bind(
    this.connections,
  );
  readonly getMatchingEngineFromConnection = this.connections.getMatchingEngineFromConnection.bind(
    this.connections,
  );
  readonly getFirstRunningVelkorContainerProvider =
    this.connections.getFirstRunningVelkorContainerProvider.bind(this.connections);
  readonly getFirstRunningConnection = this.connections.getFirstRunningConnection.bind(this.connections);
  readonly getMatchingContainer = this.connections.getMatchingContainer.bind(this.connections);
  readonly getMatchingImage = this.connections.getMatchingImage.bind(this.connections);
  readonly pingContainerEngine = this.connections.pingContainerEngine.bind(this.connections);
  readonly listContainersFromEngine = this.connections.listContainersFromEngine.bind(this.connections);

  readonly listContainers = this.listings.listContainers.bind(this.listings);
  readonly listSimpleContainers = this.listings.listSimpleContainers.bind(this.listings);
  readonly listSimpleContainersByLabel = this.listings.listSimpleContainersByLabel.bind(this.listings);
  readonly listPods = this.listings.listPods.bind(this.listings);
  readonly listNetworks = this.listings.listNetworks.bind(this.listings);
  readonly listVolumes = this.listings.listVolumes.bind(this.listings);
  readonly listSecrets = this.listings.listSecrets.bind(this.listings);
  /**
   * The three existence checks call the list methods of the service, not the fields above.
   * Replacing `listContainers` on the registry therefore doesn't change what `containerExist`
   * sees.
   */
  readonly containerExist = this.listings.containerExist.bind(this.listings);
  readonly volumeExist = this.listings.volumeExist.bind(this.listings);
  readonly podExist = this.listings.podExist.bind(this.listings);

  readonly listImages = this.imageListings.listImages.bind(this.imageListings);
  readonly getImageInfo = this.imageListings.getImageInfo.bind(this.imageListings);

  readonly getEnvFileParser = this.containers.getEnvFileParser.bind(this.containers);
  readonly startContainer = this.containers.startContainer.bind(this.containers);
  readonly stopContainer = this.containers.stopContainer.bind(this.containers);
  readonly restartContainer = this.containers.restartContainer.bind(this.containers);
  readonly unpauseContainer = this.containers.unpauseContainer.bind(this.containers);
  readonly deleteContainer = this.containers.deleteContainer.bind(this.containers);
  readonly startContainersByLabel = this.containers.startContainersByLabel.bind(this.containers);
  readonly stopContainersByLabel = this.containers.stopContainersByLabel.bind(this.containers);
  readonly restartContainersByLabel = this.containers.restartContainersByLabel.bind(this.containers);
  readonly deleteContainersByLabel = this.containers.deleteContainersByLabel.bind(this.containers);
  readonly pruneContainers = this.containers.pruneContainers.bind(this.containers);
  readonly createContainer = this.containers.createContainer.bind(this.containers);
  readonly replicateVelkorContainer = this.containers.replicateVelkorContainer.bind(this.containers);
  readonly getContainerInspect = this.containers.getContainerInspect.bind(this.containers);
  readonly exportContainer = this.containers.exportContainer.bind(this.containers);
  readonly importContainer = this.containers.importContainer.bind(this.containers);

  readonly logsContainer = this.logs.logsContainer.bind(this.logs);

  /**
   * `handleContainerRequests` passes `shellInContainer` and `attachContainer` on as bare
   * functions, which works only as long as they are bound here.
   */
  readonly execInContainer = this.commands.execInContainer.bind(this.commands);
  readonly shellInContainer = this.commands.shellInContainer.bind(this.commands);

  readonly attachContainer = this.attachments.attachContainer.bind(this.attachments);

  /**
   * The two belong together: the first resolves to a consumer id, and the second takes that id to
   * end the samples. Whoever starts them has to keep the id.
   */
  readonly getContainerStats = this.stats.getContainerStats.bind(this.stats);
  readonly stopContainerStats = this.stats.stopContainerStats.bind(this.stats);

  readonly createPod = this.pods.createPod.bind(this.pods);
  readonly startPod = this.pods.startPod.bind(this.pods);
  readonly stopPod = this.pods.stopPod.bind(this.pods);
  readonly restartPod = this.pods.restartPod.bind(this.pods);
  readonly unpausePod = this.pods.unpausePod.bind(this.pods);
  readonly removePod = this.pods.removePod.bind(this.pods);
  readonly prunePods = this.pods.prunePods.bind(this.pods);
  readonly getPodInspect = this.pods.getPodInspect.bind(this.pods);

  readonly getImageInspect = this.images.getImageInspect.bind(this.images);
  readonly imageExist = this.images.imageExist.bind(this.images);
  readonly pullImage = this.images.pullImage.bind(this.images);
  readonly pruneImages = this.images.pruneImages.bind(this.images);

  readonly pruneVolumes = this.volumes.pruneVolumes.bind(this.volumes);

  /**
   * The credentials may be left out: if nothing is bound for them, Inversify passes undefined
   * instead of failing.
   */
  constructor(
    @inject(ApiSenderType) apiSender: ApiSender,
    @inject(IConfigurationRegistry) configurationRegistry: IConfigurationRegistry,
    @inject(UsageTracker) telemetry: UsageTracker,
    @inject(Host) host: Host,
    @inject(RegistryCredentials) @optional() credentials?: RegistryCredentials,
  ) {
    // The fields above are set between the return of this call and the end of the constructor. A
    // service that the base class created any later would still be undefined when its methods are
    // bound, and constructing the registry would fail.
    super(apiSender, configurationRegistry, telemetry, host, credentials);
  }

  /**
   * Unlike `dispose`, this has no decorator that makes Inversify call it, so whoever sets up the
   * registry has to.
   */
  init(): void {
    this.timeLimit.registerSettings();
  }

  @preDestroy()
  dispose(): void {
    // The attachments were built on the connections, so they are disposed of first, while the
    // connections still stand.
    this.attachments.dispose();
    this.connections.dispose();
  }
}
