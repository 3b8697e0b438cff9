/*
 * Builds the services that work with container engines and wires them to each other. One
 * `EngineConnections` is shared by the listings and the operations, so they all see the same
 * attached engines. The constructor's order follows the dependencies: events come before
 * connections, and connections before whatever looks up an engine. Nothing but construction
 * happens here; the subclass decides which methods become public.
 */
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Host } from '../host/Host.ts';
import type { UsageTracker } from '../telemetry/UsageTracker.ts';
import { ContainerAttachments } from './ContainerAttachments.ts';
import { ContainerCommands } from './ContainerCommands.ts';
import { ContainerLogs } from './ContainerLogs.ts';
import { ContainerOperations } from './ContainerOperations.ts';
import { ContainerStats } from './ContainerStats.ts';
import { EngineConnections } from './EngineConnections.ts';
import { EngineEvents } from './EngineEvents.ts';
import { ImageListings } from './ImageListings.ts';
import { ImageOperations } from './ImageOperations.ts';
import { ListingTimeLimit } from './ListingTimeLimit.ts';
import { PodOperations } from './PodOperations.ts';
import type { RegistryCredentials } from './RegistryCredentials.ts';
import { ResourceListings } from './ResourceListings.ts';
import { VolumeOperations } from './VolumeOperations.ts';

/**
 * What the container registry is made of: a class for each concern. The registry extends this one so that they exist when
 * its own fields, which lead to their methods, are set.
 */
export class EngineServices {
  /**
   * `protected` lets the subclass bind the services' methods while TypeScript keeps other code
   * from reaching the services themselves.
   */
  protected readonly events: EngineEvents;
  protected readonly connections: EngineConnections;
  protected readonly timeLimit: ListingTimeLimit;
  protected readonly listings: ResourceListings;
  protected readonly imageListings: ImageListings;
  protected readonly attachments: ContainerAttachments;
  protected readonly containers: ContainerOperations;
  protected readonly logs: ContainerLogs;
  protected readonly commands: ContainerCommands;
  protected readonly stats: ContainerStats;
  protected readonly pods: PodOperations;
  protected readonly images: ImageOperations;
  protected readonly volumes: VolumeOperations;

  constructor(
    apiSender: ApiSender,
    configurationRegistry: IConfigurationRegistry,
    telemetry: UsageTracker,
    host: Host,
    credentials?: RegistryCredentials,
  ) {
    this.events = new EngineEvents(apiSender, telemetry);
    // Takes the events that were just created; if the two lines changed places, it would receive
    // undefined.
    this.connections = new EngineConnections(apiSender, telemetry, this.events);
    // Both listing services get this same instance, so settings registered on it through the
    // registry's `init` concern the limit that both of them use.
    this.timeLimit = new ListingTimeLimit(configurationRegistry);
    this.listings = new ResourceListings(this.connections, this.events, telemetry, host, this.timeLimit);
    this.imageListings = new ImageListings(this.connections, configurationRegistry, this.timeLimit);
    this.attachments = new ContainerAttachments(this.connections, apiSender, telemetry);
    // Needs the attachments as well as the connections, hence its place after both. It shares the
    // instance that the registry exposes and disposes of.
    this.containers = new ContainerOperations(this.connections, this.attachments, telemetry);
    this.logs = new ContainerLogs(this.connections, telemetry);
    this.commands = new ContainerCommands(this.connections, telemetry);
    this.stats = new ContainerStats(this.connections, telemetry);
    this.pods = new PodOperations(this.connections, telemetry);
    this.images = new ImageOperations(this.connections, telemetry, credentials);
    this.volumes = new VolumeOperations(this.connections, telemetry);
  }
}
