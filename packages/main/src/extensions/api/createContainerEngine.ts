/*
 * Maps the flat container engine API onto the specialised parts of the container registry:
 * containers, images, pods, networks, volumes, secrets and more. Most methods only forward, but
 * some reshape arguments, turn a token into an abort controller or fix a listing to 'limited'. The
 * extension is not used here, so nothing is tied to its lifetime, and whoever asks for statistics
 * has to dispose them.
 */
import type { ContainerEngineNamespace } from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { createAbortController } from '../../tasks/createAbortController.ts';
import type { ApiServices } from './ApiServices.ts';

export function createContainerEngine(
  _extension: unknown,
  { containerProviderRegistry: registry }: Pick<ApiServices, 'containerProviderRegistry'>,
): ContainerEngineNamespace {
  return {
    listContainers: () => registry.containerListings.listSimpleContainers(),
    createContainer: (engineId, options) => registry.containers.createContainer(engineId, options),
    inspectContainer: (engineId, id) => registry.containers.getContainerInspect(engineId, id),
    startContainer: (engineId, id) => registry.containers.startContainer(engineId, id),
    stopContainer: (engineId, id) => registry.containers.stopContainer(engineId, id),
    deleteContainer: (engineId, id) => registry.containers.deleteContainer(engineId, id),
    logsContainer: (engineId, id, callback) => registry.logs.logsContainer({ engineId, id, callback }),
    // Resolves once the registry has given an id for the statistics, and that id is what the
    // disposable needs to stop them.
    async statsContainer(engineId, id, callback) {
      const statsId = await registry.stats.getContainerStats(engineId, id, callback);
      return Disposable.create(async () => {
        // Callers of dispose commonly don't await it, so a failure is logged here instead of
        // becoming an unhandled rejection.
        try {
          await registry.stats.stopContainerStats(statsId);
        } catch (error: unknown) {
          console.error('Something went wrong while trying to stop container stats', error);
        }
      });
    },
    replicateVelkorContainer: (source, target, overrides) =>
      registry.containers.replicateVelkorContainer(source, target, overrides),

    listImages: options => registry.imageListings.listImages(options, 'limited'),
    getImageInspect: (engineId, id) => registry.images.getImageInspect(engineId, id),
    // The registry takes an abort controller where the API has a cancellation token, so the token
    // is converted. Without a token, undefined is passed on and the pull can't be cancelled from
    // here.
    pullImage: (connection, name, callback, platform, token) =>
      registry.imageTransfers.pullImage(
        connection,
        name,
        callback,
        platform,
        token && createAbortController(token),
      ),
    pushImage: (engineId, name, callback, authInfo) =>
      registry.imageTransfers.pushImage(engineId, name, callback, authInfo),
    // Being async matters: readPull may throw, and callers then get a rejected promise instead of
    // an exception at the call. Given options are copied with `pull` normalised, so the
    // extension's own object stays as it was.
    buildImage: async (contextFolder, callback, options) =>
      registry.imageBuilds.buildImage(
        contextFolder,
        // A build doesn't wait for what an extension does with its output.
        (event, text) => void callback(event, text),
        options && { ...options, pull: readPull(options) },
      ),
    tagImage: (engineId, id, repository, tag) => registry.images.tagImage(engineId, id, repository, tag),
    // Takes the cancellation token as it is, unlike pullImage.
    saveImage: (engineId, id, path, token) => registry.imageArchives.saveImage(engineId, id, path, token),
    deleteImage: (engineId, id) => registry.images.deleteImage(engineId, id),

    listPods: () => registry.pods.listPods('limited'),
    createPod: options => registry.pods.createPod(options),
    inspectPod: (engineId, id) => registry.pods.getPodInspect(engineId, id),
    startPod: (engineId, id) => registry.pods.startPod(engineId, id),
    stopPod: (engineId, id) => registry.pods.stopPod(engineId, id),
    removePod: (engineId, id) => registry.pods.removePod(engineId, id),

    createManifest: options => registry.manifests.createManifest(options),
    inspectManifest: (engineId, name) => registry.manifests.inspectManifest(engineId, name),
    pushManifest: options => registry.manifests.pushManifest(options),
    removeManifest: (engineId, name) => registry.manifests.removeManifest(engineId, name),

    listNetworks: () => registry.networks.listNetworks('limited'),
    createNetwork: (connection, options) => registry.networks.createNetwork(connection, options),

    listVolumes: () => registry.volumes.listVolumes(false, 'limited'),
    // The default lets an extension call this without arguments. The provider is split off because
    // the registry expects it apart from the options.
    createVolume: ({ provider, ...options } = {}) => registry.volumes.createVolume(provider, options),
    deleteVolume: (name, options) => registry.volumes.deleteVolume(name, options),

    listSecrets: () => registry.secrets.listSecrets('limited'),
    // Name and data come after the spread, so fields of the same name in the options can't replace
    // them.
    createSecret: (name, data, options) => registry.secrets.createSecret({ ...options, name, data }),
    inspectSecret: (engineId, id) => registry.secrets.inspectSecret(engineId, id),
    removeSecret: (engineId, id) => registry.secrets.removeSecret(engineId, id),

    info: engineId => registry.information.info(engineId),
    listInfos: options => registry.information.listInfos(options),
    onEvent: registry.events.onEvent,
  };
}

/** Extensions may be written without types. */
function readPull({ pull }: { pull?: unknown }): boolean | undefined {
  // Undefined stays undefined, which leaves the choice to the build.
  if (typeof pull === 'boolean' || pull === undefined) return pull;
  // Case doesn't matter: 'TRUE' gives true, while any other text, such as 'yes' or an empty
  // string, gives false.
  if (typeof pull === 'string') return pull.toLowerCase() === 'true';
  throw new Error(`option pull should be of type string or boolean got ${typeof pull}`);
}
