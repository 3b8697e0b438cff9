/*
 * Defines the actions for selected rows of the containers list, each with its title, condition and
 * operation. Running, stopping and deleting split the selection with `getTargets` into pods and
 * containers outside of pods, so a container isn't handled again next to its pod. `runEach` then
 * hands every target to its store with a status to show meanwhile, and logs failures one by one.
 * Creating a pod works differently: it takes every selected container and leaves the rest to a
 * form on another page.
 */
import { faPlay, faStop, faTrash } from '@fortawesome/free-solid-svg-icons';
import type { EngineObjectRef } from '@velkor-desktop/core-api/engine-info';
import { inTurns } from '@velkor-desktop/core-api/inTurns';
import { get } from 'svelte/store';
import { canBeStopped } from '../actions/canBeStopped.ts';
import { ContainerGroupInfoTypeUI, type ListedRecord } from '../containers/ContainerInfoUI.ts';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { containersStore } from '../containers/containersInfos.ts';
import { startContainer } from '../containers/startContainer.ts';
import type { BulkAction } from '../engines/BulkAction.ts';
import PodIconSolid from '../icons/PodIconSolid.svelte';
import { router } from '../navigation/Router.ts';
import { PodUtils } from '../pods/PodUtils.ts';
import { podCreationHolder } from '../pods/podCreationHolder.ts';
import { podsInfos, podsStore } from '../pods/podsInfos.ts';
import type { ResourceStore } from '../stores/createResourceStore.ts';

const containerUtils = new ContainerUtils();

/** What can be done with the selected rows of the containers list. */
export const containerBulkActions: readonly BulkAction<ListedRecord>[] = [
  {
    icon: faPlay,
    label: 'Run selected containers and pods',
    title: selected => getTitle('Run', selected),
    isEnabled: selected => hasTargets(selected) && !hasDeletions(selected),
    run: async selected => {
      const { pods, containers } = getTargets(selected);
      // The pods first, since the containers may need them.
      await runEach(
        podsStore,
        pods.filter(({ status }) => status !== 'RUNNING'),
        'STARTING',
        ({ engineId, id }) => window.startPod(engineId, id),
        'error while running pod',
      );
      // Paused containers stay in as well, not just stopped ones.
      const stopped = containers.filter(({ state }) => state !== 'RUNNING');
      // `runEach` calls the operation for all targets at once, so any order among them has to come
      // from the operation itself. `inTurns` gets the full list and a way to inspect it, because a
      // container that uses another's network can start only after that one.
      await runEach(
        containersStore,
        stopped,
        'STARTING',
        inTurns(stopped, window.getContainerInspect, startContainer),
        'error while runnings container',
      );
    },
  },
  {
    icon: faStop,
    label: 'Stop selected containers and pods',
    title: selected => getTitle('Stop', selected),
    isEnabled: hasTargets,
    run: selected => {
      const { pods, containers } = getTargets(selected);
      // Pods and containers are stopped side by side; unlike starting, neither waits for the
      // other.
      return Promise.all([
        runEach(
          podsStore,
          pods.filter(({ status }) => status === 'RUNNING'),
          'STOPPING',
          ({ engineId, id }) => window.stopPod(engineId, id),
          'error while stopping pod',
        ),
        runEach(
          containersStore,
          containers.filter(({ state }) => canBeStopped(state)),
          'STOPPING',
          ({ engineId, id }) => window.stopContainer(engineId, id),
          'error while stopping container',
        ),
      ]);
    },
  },
  {
    icon: faTrash,
    label: 'Delete selected containers and pods',
    title: selected => getTitle('Delete', selected),
    isEnabled: hasTargets,
    run: selected => {
      const { pods, containers } = getTargets(selected);
      // Nothing is filtered by state: running pods and containers are deleted too.
      return Promise.all([
        runEach(
          podsStore,
          pods,
          'DELETING',
          ({ engineId, id }) => window.removePod(engineId, id),
          'error while removing pod',
        ),
        runEach(
          containersStore,
          containers,
          'DELETING',
          ({ engineId, id }) => window.deleteContainer(engineId, id),
          'error while removing container',
        ),
      ]);
    },
    question: {
      text: selected => {
        // A pod of three containers and two single ones make `delete 5 containers`.
        const count = countContainers(selected);
        return `delete ${count} container${count > 1 ? 's' : ''}`;
      },
      title: 'Delete Containers?',
      variant: 'delete',
    },
  },
  {
    icon: PodIconSolid,
    text: 'Create Pod',
    title: ({ length }) => `Create Pod with ${length} selected items`,
    run: selected => {
      // Filled before the navigation, so that the form finds it on opening.
      podCreationHolder.set({
        name: new PodUtils().calculateNewPodName(get(podsInfos)),
        containers: selected
          .filter(record => containerUtils.isContainerInfoUI(record))
          .map(({ id, name, engineId, ports }) => ({ id, name, engineId, ports })),
      });
      router.goto('/pod-create-from-containers');
    },
  },
];

/** What selected rows stand for: a pod as a whole, or containers outside of pods. */
function getTargets(selected: readonly ListedRecord[]) {
  // Some rows land in neither list: a compose group, whose containers count through their own
  // rows, and a container whose pod isn't selected. A selection of only such rows has no targets.
  return {
    pods: selected
      .filter(record => containerUtils.isContainerGroupInfoUI(record))
      .filter(({ type }) => type === ContainerGroupInfoTypeUI.POD),
    containers: selected
      .filter(record => containerUtils.isContainerInfoUI(record))
      .filter(({ groupInfo }) => groupInfo.type !== ContainerGroupInfoTypeUI.POD),
  };
}

/** With a pod go all of its containers, also those that a search hides. */
function countContainers(selected: readonly ListedRecord[]): number {
  const { pods, containers } = getTargets(selected);
  // The sum starts from the single containers, and each pod adds its full count.
  return pods.reduce((sum, { allContainersCount }) => sum + allContainersCount, containers.length);
}

function hasTargets(selected: readonly ListedRecord[]): boolean {
  return Object.values(getTargets(selected)).some(({ length }) => length > 0);
}

/** What is being deleted is stopped first, and is to stay so. */
function hasDeletions(selected: readonly ListedRecord[]): boolean {
  const { pods, containers } = getTargets(selected);
  // Pods keep this in `status`, containers in `state`.
  return [...pods.map(({ status }) => status), ...containers.map(({ state }) => state)].includes('DELETING');
}

function getTitle(verb: string, selected: readonly ListedRecord[]): string {
  // Without targets the title tells why the action is disabled. Otherwise it counts rows, so a pod
  // selected along with its one container makes 2.
  return hasTargets(selected)
    ? `${verb} ${selected.length} selected items`
    : `Select the whole group to ${verb.toLowerCase()} its containers`;
}

function runEach<Target extends EngineObjectRef>(
  store: Pick<ResourceStore<EngineObjectRef, keyof EngineObjectRef>, 'run'>,
  targets: readonly Target[],
  status: string,
  operation: (target: Target) => Promise<unknown>,
  failureText: string,
): Promise<unknown> {
  return Promise.all(
    targets.map(async target => {
      // A failure comes back as a value instead of being thrown, so one failing target doesn't end
      // the `Promise.all` early for the others.
      const failure = await store.run(target, status, () => operation(target));
      if (failure) console.error(failureText, failure);
    }),
  );
}
