import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import { getPortMappings } from './getPortMappings.ts';
import type { PodCreation } from './podCreationHolder.ts';

/** Stops containers, and starts a pod with a copy of each. */
export async function createPodFromContainers(
  { name, containers }: PodCreation,
  { name: connection, endpoint }: ContainerConnectionRef,
  isExposed: (hostPort: number) => boolean,
): Promise<void> {
  const sources = await Promise.all(
    containers.map(async ({ engineId, id, name }) => {
      const { HostConfig } = await window.getContainerInspect(engineId, id);
      return { engineId, id, name, HostConfig };
    }),
  );
  const pod = await window.createPod({
    name,
    portmappings: sources.flatMap(source => getPortMappings(source, isExposed)),
    provider: { name: connection, endpoint },
  });
  const copy = async (copied: typeof sources): Promise<void> => {
    for (const { engineId, id, name } of copied) {
      const overrides = { pod: pod.Id, name: `${name}-podified` };
      await window.replicateVelkorContainer({ engineId, id }, { engineId: pod.engineId }, overrides);
    }
  };
  // To stop these is to delete them.
  await copy(sources.filter(({ HostConfig }) => HostConfig.AutoRemove));
  await Promise.all(sources.map(stop));
  await copy(sources.filter(({ HostConfig }) => !HostConfig.AutoRemove));
  await window.startPod(pod.engineId, pod.Id);
}

/** A container that doesn't stop can be copied nevertheless. */
async function stop({ engineId, id, name }: Omit<PodCreation['containers'][number], 'ports'>): Promise<void> {
  try {
    await window.stopContainer(engineId, id);
  } catch (error: unknown) {
    console.warn(`Container ${name} does not stop for its copy in a pod`, error);
  }
}
