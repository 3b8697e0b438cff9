import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import { getPortMappings } from './getPortMappings.ts';
import type { PodCreation } from './podCreationHolder.ts';

/** Starts a pod with a copy of each container, in place of the containers. None is stopped unless all could be copied. */
export async function createPodFromContainers(
  { name, containers }: PodCreation,
  { name: connection, endpoint }: ContainerConnectionRef,
  isExposed: (hostPort: number) => boolean,
): Promise<void> {
  const sources = await Promise.all(
    containers.map(({ engineId, id }) => window.getContainerInspect(engineId, id)),
  );
  const pod = await window.createPod({
    name,
    portmappings: sources.flatMap(source => getPortMappings(source, isExposed)),
    provider: { name: connection, endpoint },
  });
  try {
    for (const [index, { engineId, id, name }] of containers.entries()) {
      // On several engines, and in several projects, containers may have the same name.
      const namesakes = containers.slice(0, index).filter(other => other.name === name);
      const number = namesakes.length > 0 ? `-${namesakes.length + 1}` : '';
      const overrides = { pod: pod.Id, name: `${name}-podified${number}` };
      await window.replicateVelkorContainer({ engineId, id }, { engineId: pod.engineId }, overrides);
    }
  } catch (error: unknown) {
    await removeUnfinished(pod, name);
    throw error;
  }
  // From here on nothing is removed: of a container that goes when it stops, only the copy is left.
  await Promise.all(containers.map(stop));
  await window.startPod(pod.engineId, pod.Id);
}

/** The next try needs the name. */
async function removeUnfinished(
  { engineId, Id }: { engineId: string; Id: string },
  name: string,
): Promise<void> {
  try {
    await window.removePod(engineId, Id);
  } catch (error: unknown) {
    console.warn(`Unable to remove pod ${name}, which lacks containers`, error);
  }
}

/** A container that doesn't stop has its copy nevertheless. */
async function stop({ engineId, id, name }: PodCreation['containers'][number]): Promise<void> {
  try {
    await window.stopContainer(engineId, id);
  } catch (error: unknown) {
    console.warn(`Container ${name} does not stop for its copy in a pod`, error);
  }
}
