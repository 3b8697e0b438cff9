import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { runAsTask } from '../../tasks/runAsTask.ts';
import type { PageServices } from '../PageServices.ts';

interface BuildTaskOptions {
  tag?: string;
  target?: string;
  /** The page's own number for the build. */
  pageTaskId?: number;
  signal?: AbortSignal;
}

/** Shows in the task manager how a build is going, and leads from there to the page's form for it. */
export function buildInTask<Result>(
  { taskManager, navigationManager, apiSender, telemetry }: PageServices,
  { tag, target, pageTaskId, signal }: BuildTaskOptions,
  build: () => Promise<Result>,
): Promise<Result> {
  if (target) telemetry.track('build-image-intermediate-target');
  return runAsTask(taskManager, {
    title: ['Building image', tag, target && `(${target})`].filter(Boolean).join(' '),
    action: { name: 'Go to task >', execute: () => navigationManager.navigateToImageBuild(pageTaskId) },
    run: task => {
      if (pageTaskId !== undefined) {
        task.onDidChange(() => apiSender.send('build-image-task-update', pageTaskId));
        task.onDidDispose(() => apiSender.send('build-image-task-delete', pageTaskId));
      }
      return build();
    },
    describe: error => `Something went wrong while trying to build image: ${messageOf(error)}`,
    signal,
  });
}
