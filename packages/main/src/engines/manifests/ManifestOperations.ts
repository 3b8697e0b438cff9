/*
 * Creates, inspects, pushes and removes manifests, mostly by way of the Velkor API of the engine
 * concerned. Creating has a second way: an engine without that API, but with a store that keeps
 * several platforms, gets the list built by joinImages. Operations that name an engine id look it
 * up directly, while creating and pushing take a connection, or fall back to the first running
 * Velkor engine.
 */
import type { ContainerConnectionRef, EngineReport } from '@velkor-desktop/core-api/engine-info';
import type {
  ManifestCreateOptions,
  ManifestInspectInfo,
  ManifestPushOptions,
} from '@velkor-desktop/core-api/manifest-info';
import { requireDefined } from '../../errors/requireDefined.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { RegistryCredentials } from '../../imageRegistry/RegistryCredentials.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import { isVersionBelow } from '../client/isVersionBelow.ts';
import { type EngineDetails, keepsImagesInContainerd } from '../client/keepsImagesInContainerd.ts';
import type { LibvelkorApiExtension } from '../client/LibvelkorApiExtension.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation } from '../trackOperation.ts';
import { joinImages } from './joinImages.ts';

/** What can be done with lists of images for several platforms. Docker engines show them as images like any other. */
export class ManifestOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
    private readonly credentials: RegistryCredentials,
  ) {}

  async canCreateManifest(provider: ContainerConnectionRef): Promise<boolean> {
    const { api, libvelkorApi } = this.connections.getMatchingContainerProvider(provider);
    // The API is looked at first, which spares engines that have it the request for their details.
    return libvelkorApi !== undefined || (await keepsSeveralPlatforms(api));
  }

  createManifest({ provider, ...options }: ManifestCreateOptions): Promise<{ engineId: string; Id: string }> {
    return trackOperation(this.telemetry, 'createManifest', async () => {
      const { name, images } = options;
      // Joining needs a chosen engine and at least one image. An empty list goes on to the Velkor
      // API below, which fails for an engine without it.
      if (provider && images.length > 0) {
        const { id, api, libvelkorApi } = this.connections.getMatchingContainerProvider(provider);
        if (!libvelkorApi && (await keepsSeveralPlatforms(api))) {
          // The joining asks the engine for images by id: 'containers-storage:abc' becomes
          // 'sha256:abc'. A reference without that prefix stays as it is.
          const ids = images.map(image => image.replace('containers-storage:', 'sha256:'));
          return { engineId: id, Id: await joinImages(api, name, ids) };
        }
      }
      // Reached with the Velkor API, without a connection, without images, or when the store can't
      // keep several platforms. In the last case #findEngine throws, as the client is missing.
      const { engineId, client } = this.#findEngine(provider);
      const { Id } = await client.velkorCreateManifest(options);
      return { engineId, Id };
    });
  }

  inspectManifest(engineId: string, name: string): Promise<ManifestInspectInfo> {
    return trackOperation(this.telemetry, 'inspectManifest', async () =>
      this.connections.getMatchingVelkorEngineLibVelkor(engineId).velkorInspectManifest(name),
    );
  }

  /** Pushes the images of the manifest too. */
  pushManifest({ provider, name, destination }: ManifestPushOptions): Promise<EngineReport> {
    return trackOperation(this.telemetry, 'pushManifest', async () => {
      const { client } = this.#findEngine(provider);
      // Credentials are chosen by the destination, not by the manifest's name, since the two can
      // point to different registries.
      const authconfig = this.credentials.getAuthconfigForImage(destination);
      return client.velkorPushManifest({ name, destination }, authconfig);
    });
  }

  /**
   * Takes an engine id, so unlike creating and pushing it has no fallback to another engine.
   */
  removeManifest(engineId: string, name: string): Promise<EngineReport> {
    return trackOperation(this.telemetry, 'removeManifest', async () =>
      this.connections.getMatchingVelkorEngineLibVelkor(engineId).velkorRemoveManifest(name),
    );
  }

  #findEngine(connection: ContainerConnectionRef | undefined): {
    engineId: string;
    client: LibvelkorApiExtension;
  } {
    // Without a connection the first running Velkor engine is taken. The id is returned with the
    // client, so that callers can tell which one it was.
    const { id: engineId, libvelkorApi } = connection
      ? this.connections.getMatchingContainerProvider(connection)
      : this.connections.getFirstRunningVelkorContainerProvider();
    const message = 'The matching provider does not support the Velkor API';
    return { engineId, client: requireDefined(libvelkorApi, message) };
  }
}

/** Docker engines do since version 28, in containerd's image store. */
async function keepsSeveralPlatforms(engine: EngineClient): Promise<boolean> {
  const details: EngineDetails = await engine.info();
  // Both must hold: 27.5.1 with containerd's store is too old, and 28.0.0 with another store
  // doesn't do either.
  return keepsImagesInContainerd(details) && !isVersionBelow(details.ServerVersion, '28.0.0');
}
