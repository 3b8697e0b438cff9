import { get, writable } from 'svelte/store';
import type { BuildImageInfo } from './BuildImageInfo.svelte.ts';
import { forgetBuild } from './buildEvents.ts';

let lastTaskId = 0;

/** The builds that tasks of this page lead to, by their numbers. */
export const buildImageTasks = writable<ReadonlyMap<number, BuildImageInfo>>(new Map());

/** The build that has just ended, for as long as that is being told. */
export const lastUpdatedTaskId = writable<number | undefined>();

export function nextBuildTaskId(): number {
  return ++lastTaskId;
}

export function storeBuildTask(info: BuildImageInfo): void {
  buildImageTasks.update(tasks => new Map(tasks).set(info.taskId, info));
}

window.events.receive('build-image-task-delete', taskId => {
  const info = get(buildImageTasks).get(taskId);
  if (!info || --info.taskCount > 0) return;
  buildImageTasks.update(tasks => new Map([...tasks].filter(([id]) => id !== taskId)));
  if (info.buildImageKey) forgetBuild(info.buildImageKey);
});
