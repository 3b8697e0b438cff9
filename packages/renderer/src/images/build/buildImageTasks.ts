import { writable } from 'svelte/store';
import type { BuildImageInfo } from './BuildImageInfo.svelte.ts';

let lastTaskId = 0;

/** The builds since the page was loaded, by their numbers. */
export const buildImageTasks = writable<ReadonlyMap<number, BuildImageInfo>>(new Map());

/** The build that has just ended, for as long as that is being told. */
export const lastUpdatedTaskId = writable<number | undefined>();

export function nextBuildTaskId(): number {
  return ++lastTaskId;
}

export function storeBuildTask(info: BuildImageInfo): void {
  buildImageTasks.update(tasks => new Map(tasks).set(info.taskId, info));
}
