/*
 * Builds the classes that talk to the container engines and offers them as fields, so that callers
 * reach each concern through one object. The constructor wires them by hand: events come first,
 * connections build on them, and nearly everything else works through the connections. Shared
 * helpers, such as the time limit, the lists, the archive files and the scrollback, are created
 * once and passed to each class that needs them. init registers the settings, and dispose ends the
 * connections.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { inject, injectable, preDestroy } from 'inversify';
import { Host } from '../host/Host.ts';
import { UsageTracker } from '../host/UsageTracker.ts';
import { RegistryCredentials } from '../imageRegistry/RegistryCredentials.ts';
import { getScrollback } from '../terminals/getScrollback.ts';
import { KeptTerminals } from '../terminals/KeptTerminals.ts';
import { ArchiveFiles } from './archives/ArchiveFiles.ts';
import { EngineAnswers } from './connections/EngineAnswers.ts';
import { EngineConnections } from './connections/EngineConnections.ts';
import { EngineEvents } from './connections/EngineEvents.ts';
import { EngineLists } from './connections/EngineLists.ts';
import { ListingTimeLimit } from './connections/ListingTimeLimit.ts';
import { ContainerAttachments } from './containers/ContainerAttachments.ts';
import { ContainerCommands } from './containers/ContainerCommands.ts';
import { ContainerListings } from './containers/ContainerListings.ts';
import { ContainerLogs } from './containers/ContainerLogs.ts';
import { ContainerOperations } from './containers/ContainerOperations.ts';
import { ContainerStats } from './containers/ContainerStats.ts';
import { ImageArchives } from './images/ImageArchives.ts';
import { ImageBuilds } from './images/ImageBuilds.ts';
import { ImageListings } from './images/ImageListings.ts';
import { ImageOperations } from './images/ImageOperations.ts';
import { ImageTransfers } from './images/ImageTransfers.ts';
import { ImageUpdates } from './images/ImageUpdates.ts';
import { EngineInformation } from './information/EngineInformation.ts';
import { KubeOperations } from './kube/KubeOperations.ts';
import { ManifestOperations } from './manifests/ManifestOperations.ts';
import { NetworkOperations } from './networks/NetworkOperations.ts';
import { PodOperations } from './pods/PodOperations.ts';
import { SecretOperations } from './secrets/SecretOperations.ts';
import { VolumeOperations } from './volumes/VolumeOperations.ts';

/** The one way to the container engines, for the page, the extensions and other services: a class for each concern. */
@injectable()
export class ContainerProviderRegistry {
  readonly events: EngineEvents;
  readonly connections: EngineConnections;
  readonly answers: EngineAnswers;
  readonly containerListings: ContainerListings;
  readonly containers: ContainerOperations;
  readonly attachments: ContainerAttachments;
  readonly logs: ContainerLogs;
  readonly commands: ContainerCommands;
  /** The shells that the page has opened in containers. */
  readonly shells: KeptTerminals;
  readonly stats: ContainerStats;
  readonly pods: PodOperations;
  readonly kube: KubeOperations;
  readonly imageListings: ImageListings;
  readonly images: ImageOperations;
  readonly imageTransfers: ImageTransfers;
  readonly imageUpdates: ImageUpdates;
  readonly imageBuilds: ImageBuilds;
  readonly imageArchives: ImageArchives;
  /**
   * Set by an initializer, so it exists before the constructor's body passes it to the container
   * operations and the image archives.
   */
  readonly archiveFiles = new ArchiveFiles();
  readonly manifests: ManifestOperations;
  readonly volumes: VolumeOperations;
  readonly networks: NetworkOperations;
  readonly secrets: SecretOperations;
  readonly information: EngineInformation;
  /**
   * Kept as a field because init needs it after the constructor is done.
   */
  readonly #timeLimit: ListingTimeLimit;

  constructor(
    @inject(ApiSenderType) apiSender: ApiSender,
    @inject(IConfigurationRegistry) configurationRegistry: IConfigurationRegistry,
    @inject(UsageTracker) telemetry: UsageTracker,
    @inject(Host) host: Host,
    @inject(RegistryCredentials) credentials: RegistryCredentials,
  ) {
    // The order from here on is binding: each object receives earlier ones as arguments, so moving
    // a line above what it uses would pass undefined.
    this.events = new EngineEvents(apiSender, telemetry);
    this.connections = new EngineConnections(apiSender, telemetry, this.events);
    this.#timeLimit = new ListingTimeLimit(configurationRegistry);
    // Takes the time limit, as does the engine information below; both use the same object and so
    // the same setting.
    this.answers = new EngineAnswers(this.connections, this.events, this.#timeLimit);
    // Not a field, because it only serves other classes here: the listings of containers, and the
    // pods, volumes, networks and secrets.
    const lists = new EngineLists(this.connections, this.events, telemetry, this.answers);
    this.containerListings = new ContainerListings(lists, host);
    // Comes before the container operations, which work with the same attachments as callers of
    // this field.
    this.attachments = new ContainerAttachments(this.connections, telemetry);
    this.containers = new ContainerOperations(
      this.connections,
      this.attachments,
      telemetry,
      this.archiveFiles,
    );
    // Read once, so that logs and shells work with the same value.
    const scrollback = getScrollback(configurationRegistry);
    this.logs = new ContainerLogs(this.connections, this.events, telemetry, scrollback);
    this.commands = new ContainerCommands(this.connections, telemetry);
    this.shells = new KeptTerminals(scrollback);
    // A shell is forgotten when its container is removed, not when it stops: 'die' leaves it,
    // because the container can be started again. Engines name the removal differently, hence two
    // words. The type has to be checked, too, since images, for one, can also be removed.
    this.events.onEvent(({ Type, status, id }) => {
      if (Type === 'container' && ['destroy', 'remove'].includes(status)) this.shells.forget(id);
    });
    this.stats = new ContainerStats(this.connections, telemetry);
    this.pods = new PodOperations(this.connections, lists, telemetry);
    this.kube = new KubeOperations(this.connections, telemetry);
    // Goes to the connections and answers directly instead of through the shared lists.
    this.imageListings = new ImageListings(this.connections, configurationRegistry, this.answers);
    this.images = new ImageOperations(this.connections, telemetry);
    this.imageTransfers = new ImageTransfers(this.connections, telemetry, credentials);
    // Receives the transfers object built just before, so both fields work with one instance.
    this.imageUpdates = new ImageUpdates(this.connections, this.imageTransfers, telemetry, credentials);
    this.imageBuilds = new ImageBuilds(this.connections, telemetry, credentials);
    // Shares the archive files with the container operations.
    this.imageArchives = new ImageArchives(this.connections, telemetry, host, this.archiveFiles);
    this.manifests = new ManifestOperations(this.connections, telemetry, credentials);
    this.volumes = new VolumeOperations(this.connections, lists, telemetry);
    this.networks = new NetworkOperations(this.connections, lists, telemetry);
    this.secrets = new SecretOperations(this.connections, lists, telemetry);
    this.information = new EngineInformation(this.connections, this.#timeLimit);
  }

  /**
   * Separate from the constructor, so that creating the registry does not yet register any setting
   * here.
   */
  init(): void {
    this.#timeLimit.registerSettings();
  }

  /**
   * Inversify calls this when it deactivates the instance, so whoever creates the registry without
   * a container has to call it.
   */
  @preDestroy()
  dispose(): void {
    this.connections.dispose();
  }
}
