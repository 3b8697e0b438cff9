import type { ContainerEngineNamespace } from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { createAbortController } from '../../tasks/createAbortController.ts';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createContainerEngine(
  _extension: AnalyzedExtension,
  { containerProviderRegistry: registry }: Pick<ApiServices, 'containerProviderRegistry'>,
): Partial<ContainerEngineNamespace> {
  return {
    listContainers: () => registry.containerListings.listSimpleContainers(),
    createContainer: (engineId, options) => registry.containers.createContainer(engineId, options),
    inspectContainer: (engineId, id) => registry.containers.getContainerInspect(engineId, id),
    startContainer: (engineId, id) => registry.containers.startContainer(engineId, id),
    stopContainer: (engineId, id) => registry.containers.stopContainer(engineId, id),
    deleteContainer: (engineId, id) => registry.containers.deleteContainer(engineId, id),
    logsContainer: (engineId, id, callback) => registry.logs.logsContainer({ engineId, id, callback }),
    async statsContainer(engineId, id, callback) {
      const statsId = await registry.stats.getContainerStats(engineId, id, callback);
      return Disposable.create(async () => {
        try {
          await registry.stats.stopContainerStats(statsId);
        } catch (error: unknown) {
          console.error('Something went wrong while trying to stop container stats', error);
        }
      });
    },
    replicateVelkorContainer: (source, target, overrides) =>
      registry.containers.replicateVelkorContainer(source, target, overrides),

    listImages: options => registry.imageListings.listImages(options),
    getImageInspect: (engineId, id) => registry.images.getImageInspect(engineId, id),
    pullImage: (connection, name, callback, platform, token) =>
      registry.images.pullImage(connection, name, callback, platform, token && createAbortController(token)),

    listPods: () => registry.pods.listPods(),
    createPod: options => registry.pods.createPod(options),
    inspectPod: (engineId, id) => registry.pods.getPodInspect(engineId, id),
    startPod: (engineId, id) => registry.pods.startPod(engineId, id),
    stopPod: (engineId, id) => registry.pods.stopPod(engineId, id),
    removePod: (engineId, id) => registry.pods.removePod(engineId, id),

    listNetworks: () => registry.networks.listNetworks(),
    listVolumes: () => registry.volumes.listVolumes(),
    listSecrets: () => registry.secrets.listSecrets(),
    onEvent: registry.events.onEvent,
  };
}
