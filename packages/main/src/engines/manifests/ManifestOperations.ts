import type { ContainerConnectionRef, EngineReport } from '@velkor-desktop/core-api/engine-info';
import type {
  ManifestCreateOptions,
  ManifestInspectInfo,
  ManifestPushOptions,
} from '@velkor-desktop/core-api/manifest-info';
import { requireDefined } from '../../errors/requireDefined.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { RegistryCredentials } from '../../imageRegistry/RegistryCredentials.ts';
import type { LibvelkorApiExtension } from '../client/LibvelkorApiExtension.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation } from '../trackOperation.ts';

/** What can be done with lists of images for several platforms, which only Velkor engines have. */
export class ManifestOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
    private readonly credentials: RegistryCredentials,
  ) {}

  createManifest({ provider, ...options }: ManifestCreateOptions): Promise<{ engineId: string; Id: string }> {
    return trackOperation(this.telemetry, 'createManifest', async () => {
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
      const authconfig = this.credentials.getAuthconfigForImage(destination);
      return client.velkorPushManifest({ name, destination }, authconfig);
    });
  }

  removeManifest(engineId: string, name: string): Promise<EngineReport> {
    return trackOperation(this.telemetry, 'removeManifest', async () =>
      this.connections.getMatchingVelkorEngineLibVelkor(engineId).velkorRemoveManifest(name),
    );
  }

  #findEngine(connection: ContainerConnectionRef | undefined): {
    engineId: string;
    client: LibvelkorApiExtension;
  } {
    const { id: engineId, libvelkorApi } = connection
      ? this.connections.getMatchingContainerProvider(connection)
      : this.connections.getFirstRunningVelkorContainerProvider();
    const message = 'The matching provider does not support the Velkor API';
    return { engineId, client: requireDefined(libvelkorApi, message) };
  }
}
