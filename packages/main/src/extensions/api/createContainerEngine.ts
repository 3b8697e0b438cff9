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
    listContainers: () => registry.listSimpleContainers(),
    createContainer: (engineId, options) => registry.createContainer(engineId, options),
    inspectContainer: (engineId, id) => registry.getContainerInspect(engineId, id),
    startContainer: (engineId, id) => registry.startContainer(engineId, id),
    stopContainer: (engineId, id) => registry.stopContainer(engineId, id),
    deleteContainer: (engineId, id) => registry.deleteContainer(engineId, id),
    logsContainer: (engineId, id, callback) => registry.logsContainer({ engineId, id, callback }),
    async statsContainer(engineId, id, callback) {
      const statsId = await registry.getContainerStats(engineId, id, callback);
      return Disposable.create(async () => {
        try {
          await registry.stopContainerStats(statsId);
        } catch (error: unknown) {
          console.error('Something went wrong while trying to stop container stats', error);
        }
      });
    },
    replicateVelkorContainer: (source, target, overrides) =>
      registry.replicateVelkorContainer(source, target, overrides),

    listImages: options => registry.listImages(options),
    getImageInspect: (engineId, id) => registry.getImageInspect(engineId, id),
    pullImage: (connection, name, callback, platform, token) =>
      registry.pullImage(connection, name, callback, platform, token && createAbortController(token)),

    listPods: () => registry.listPods(),
    createPod: options => registry.createPod(options),
    inspectPod: (engineId, id) => registry.getPodInspect(engineId, id),
    startPod: (engineId, id) => registry.startPod(engineId, id),
    stopPod: (engineId, id) => registry.stopPod(engineId, id),
    removePod: (engineId, id) => registry.removePod(engineId, id),

    listNetworks: () => registry.listNetworks(),
    listVolumes: () => registry.listVolumes(),
    listSecrets: () => registry.listSecrets(),
    onEvent: registry.onEvent,
  };
}
