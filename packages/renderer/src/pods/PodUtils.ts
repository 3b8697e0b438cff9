/*
 * Turns an engine's pod record into the one that the screens use, with the status in upper case
 * and an id cut to eight characters, and works out a free pod name and a reduced search term. The
 * class holds no state, so separate instances behave alike.
 */
import type { PodInfo } from '@velkor-desktop/core-api/pod-info';
import { humanizeAge } from '@velkor-desktop/ui';
import { filterWords } from '../text/filterWords.ts';
import type { PodInfoUI } from './PodInfoUI.ts';

const NEW_POD = 'my-pod';

/** What the screens make of the engines' pods. */
export class PodUtils {
  getPodInfoUI(pod: PodInfo): PodInfoUI {
    return {
      id: pod.Id,
      shortId: pod.Id.slice(0, 8),
      name: pod.Name,
      status: this.getStatus(pod),
      created: pod.Created,
      age: this.humanizeAge(pod.Created),
      engineId: this.getEngineId(pod),
      engineName: this.getEngineName(pod),
      containers: pod.Containers,
      node: pod.node,
      namespace: pod.Namespace,
    };
  }

  getStatus({ Status }: PodInfo): string {
    return Status?.toUpperCase() ?? '';
  }

  humanizeAge(created?: string): string {
    return humanizeAge(created);
  }

  getUpDate({ created }: PodInfoUI): Date | undefined {
    // An empty creation time gives undefined and not an invalid Date, so callers can test for it.
    return created ? new Date(created) : undefined;
  }

  getEngineId({ engineId }: PodInfo): string {
    return engineId;
  }

  getEngineName({ engineName }: PodInfo): string {
    return engineName;
  }

  /** A name that no pod has. */
  calculateNewPodName(pods: readonly PodInfoUI[] = []): string {
    const names = new Set(pods.map(({ name }) => name));
    let name = NEW_POD;
    // With my-pod and my-pod-1 taken, the loop passes both and ends at my-pod-2.
    for (let count = 1; names.has(name); count++) name = `${NEW_POD}-${count}`;
    return name;
  }

  /** What is left when the free text is taken away. */
  filterResetSearchTerm(searchTerm: string): string {
    // Thus web is:stopped becomes is:stopped.
    return filterWords(searchTerm, word => word.startsWith('is:'));
  }
}
