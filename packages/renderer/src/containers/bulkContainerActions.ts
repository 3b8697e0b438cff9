/*
 * Starts, stops and deletes what is selected in the containers list. Each action first splits the
 * rows into whole pods and containers outside of pods, then shows a passing status, and then calls
 * the engine for all items of a kind at once. A pod's status is written to its row, a container's
 * to the store. Failures are logged one by one, so a pod that fails doesn't keep the others from
 * being handled.
 */
import { updateContainerStatus } from '../stores/containersInfos.ts';
import {
  ContainerGroupInfoTypeUI,
  type ContainerGroupInfoUI,
  type ContainerInfoUI,
} from './ContainerInfoUI.ts';
import type { ContainerRow } from './ContainerRow.svelte.ts';
import { ContainerUtils } from './ContainerUtils.ts';
import { runContainerAction } from './runContainerAction.ts';
import { startContainer } from './startContainer.ts';

const containerUtils = new ContainerUtils();

type PodRow = ContainerRow<ContainerGroupInfoUI>;

interface Selection {
  pods: PodRow[];
  containers: ContainerInfoUI[];
}

export async function runSelected(rows: readonly ContainerRow[]): Promise<void> {
  const { pods, containers } = getSelection(rows);
  // Both lists are chosen before anything is marked, since the marks overwrite the very states
  // that are compared here. Whatever isn't RUNNING counts, a container in CREATED or EXITED alike.
  const stopped = containers.filter(({ state }) => state !== 'RUNNING');
  const sleeping = pods.filter(({ record }) => record.status !== 'RUNNING');
  for (const pod of sleeping) setPodStatus(pod, 'STARTING');
  // The containers have to wait until the pods are through, so they are marked now and not only
  // when their turn comes.
  markContainers(stopped, 'STARTING');
  await Promise.all(
    sleeping.map(async pod => {
      const { engineId, id } = pod.record;
      try {
        await window.startPod(engineId, id);
        setPodStatus(pod, 'RUNNING');
      } catch (error: unknown) {
        console.error('error while running pod', error);
      }
    }),
  );
  await forEachContainer(stopped, 'STARTING', 'error while runnings container', async container => {
    await startContainer(container);
    updateContainerStatus(container.engineId, container.id, 'RUNNING');
  });
}

export async function stopSelected(rows: readonly ContainerRow[]): Promise<void> {
  const selection = getSelection(rows);
  const pods = selection.pods.filter(({ record }) => record.status === 'RUNNING');
  const containers = selection.containers.filter(({ state }) => state === 'RUNNING');
  for (const pod of pods) setPodStatus(pod, 'STOPPING');
  // Pods and containers are stopped side by side here, so the containers need no mark in advance.
  await Promise.all([
    ...pods.map(async pod => {
      const { engineId, id } = pod.record;
      try {
        await window.stopPod(engineId, id);
      } catch (error: unknown) {
        console.error('error while stopping pod', error);
        // Only pods that were RUNNING got this far, so this puts back the status from before.
        setPodStatus(pod, 'RUNNING');
      }
    }),
    forEachContainer(containers, 'STOPPING', 'error while stopping container', ({ engineId, id }) =>
      window.stopContainer(engineId, id),
    ),
  ]);
}

export async function deleteSelected(rows: readonly ContainerRow[]): Promise<void> {
  const { pods, containers } = getSelection(rows);
  for (const pod of pods) setPodStatus(pod, 'DELETING');
  // As when starting, the containers' turn comes after the pods, and the mark shows at once that
  // they are included.
  markContainers(containers, 'DELETING');
  await Promise.all(
    pods.map(async ({ record: { engineId, id } }) => {
      try {
        await window.removePod(engineId, id);
      } catch (error: unknown) {
        console.error('error while removing pod', error);
      }
    }),
  );
  await forEachContainer(containers, 'DELETING', 'error while removing container', ({ engineId, id }) =>
    window.deleteContainer(engineId, id),
  );
}

/** The selected containers of all groups, those of pods too. */
export function getSelectedContainers(rows: readonly ContainerRow[]): ContainerInfoUI[] {
  return rows.flatMap(({ record, selected, containers }) => {
    // A container that stands alone is a row itself and its own selection counts. For a group only
    // the selection of the rows inside it counts, not that of the group's row.
    if (containerUtils.isContainerInfoUI(record)) return selected ? [record] : [];
    return containers.filter(container => container.selected).map(container => container.record);
  });
}

/** What the selected rows stand for: a pod as a whole, or containers outside of pods. */
function getSelection(rows: readonly ContainerRow[]): Selection {
  // Pod rows are kept from the containers altogether: a selected container inside a pod is not
  // acted on by itself, and so not a second time along with its pod.
  const pods = rows.filter(isPodRow);
  return {
    pods: pods.filter(({ selected }) => selected),
    containers: getSelectedContainers(rows.filter(row => !isPodRow(row))),
  };
}

function isPodRow(row: ContainerRow): row is PodRow {
  const { record } = row;
  return containerUtils.isContainerGroupInfoUI(record) && record.type === ContainerGroupInfoTypeUI.POD;
}

/** Until the engine's next records. */
function setPodStatus(pod: PodRow, status: string): void {
  // The row holds its record as raw state, which reacts to a new object but not to a changed
  // field, hence the copy. The row itself stays, and with it its selection.
  pod.record = { ...pod.record, status };
}

function markContainers(containers: readonly ContainerInfoUI[], state: string): void {
  for (const { engineId, id } of containers) updateContainerStatus(engineId, id, state);
}

async function forEachContainer(
  containers: readonly ContainerInfoUI[],
  state: string,
  failure: string,
  operation: (container: ContainerInfoUI) => Promise<void>,
): Promise<void> {
  await Promise.all(
    containers.map(container =>
      runContainerAction(container, state, async () => {
        try {
          await operation(container);
        } catch (error: unknown) {
          console.error(failure, error);
          // Thrown again so that runContainerAction learns of the failure too, and doesn't take
          // the action for done.
          throw error;
        }
      }),
    ),
  );
}
