/*
 * Checks how work run with progress shows up, either as a task or on the app icon. Before each
 * test a new service is wired to a task manager, a token registry and a recording shell, so task
 * ids and token ids start at 1 again. The tests then read the task's fields, the events meant for
 * the page and the calls made on the window.
 */
import { ProgressLocation } from '@velkor-desktop/api/constants';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import type { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';
import { ProgressService } from './ProgressService.ts';
import type { TaskManager } from './TaskManager.ts';

const { APP_ICON, TASK_WIDGET } = ProgressLocation;
const navigateToRoute = vi.fn(async () => {});
let taskManager: TaskManager;
let apiSender: RecordingApiSender;
let tokens: CancellationTokenRegistry;
let shell: RecordingShell;
let service: ProgressService;

beforeEach(async () => {
  ({ taskManager, apiSender } = await createTestTaskManager());
  tokens = new CancellationTokenRegistry();
  shell = new RecordingShell();
  // One known route is enough: "a.b.logs" gets an action, and another id takes the path of the
  // warning.
  const navigation = { hasRoute: (id: string) => id === 'a.b.logs', navigateToRoute };
  service = new ProgressService(taskManager, navigation, tokens, shell);
});

test('reports rename the task and set its progress; the result is passed on', async () => {
  const result = await service.withProgress({ location: TASK_WIDGET, title: 'Load' }, async progress => {
    const task = taskManager.getTask('task-1');
    expect(task).toMatchObject({ name: 'Load', cancellable: false });
    progress.report({ message: 'Step 1', increment: 40 });
    expect(task).toMatchObject({ name: 'Step 1', progress: 40 });
    // An increment replaces the progress and is not added to it: 40 and then 20 gives 20, not 60.
    // The missing message leaves the name alone.
    progress.report({ increment: 20 });
    expect(task).toMatchObject({ name: 'Step 1', progress: 20 });
    return 'loaded';
  });
  expect(result).toBe('loaded');
  expect(taskManager.getTask('task-1').status).toBe('success');
});

// The empty message matters because a task turns to failure only on a non-empty error text, so
// some text has to stand in for it.
test.each([new Error('no space left'), new Error(''), 'no space left'])(
  'fails as the work does: %j',
  async failure => {
    const work = service.withProgress({ location: TASK_WIDGET }, () => Promise.reject(failure));
    await expect(work).rejects.toBe(failure);
    expect(taskManager.getTask('task-1')).toMatchObject({
      status: 'failure',
      error: expect.stringMatching(/./),
    });
  },
);

test.each(['ends', 'fails'])('the page can cancel work that then %s, by the id of its task', async end => {
  // Depending on the case, the cancellation settles the promise either way, and both must leave
  // the task cancelled and without an error.
  const untilCancelled = (_: unknown, token: CancellationToken): Promise<void> =>
    new Promise((resolve, reject) => token.onCancellationRequested(end === 'ends' ? resolve : reject));
  const work = service.withProgress({ location: TASK_WIDGET, cancellable: true }, untilCancelled);
  expect(apiSender.dataOf('task-created')).toMatchObject([
    { cancellable: true, cancellationTokenSourceId: 1 },
  ]);
  tokens.getCancellationTokenSource(1)?.dispose(true);
  await Promise.allSettled([work]);
  expect(taskManager.getTask('task-1')).toMatchObject({ status: 'canceled', error: undefined });
});

test('the task leads to the page that tells more, if there is one', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // The known route belongs to task-1 and the unknown one to task-2; work for the unknown one
  // still runs, only without an action.
  for (const routeId of ['a.b.logs', 'a.b.gone']) {
    await service.withProgress(
      { location: TASK_WIDGET, details: { routeId, routeArgs: [1, 'x'] } },
      () => {},
    );
  }
  await taskManager.execute('task-1');
  expect(navigateToRoute).toHaveBeenCalledExactlyOnceWith('a.b.logs', 1, 'x');
  expect(taskManager.getTask('task-2').action).toBeUndefined();
  expect(warn.mock.calls).toEqual([['cannot created task action for unknown routeId a.b.gone']]);
  warn.mockRestore();
});

test('progress on the icon makes no task, and is gone after the work, even when that fails', async () => {
  shell.windows.create({});
  const work = service.withProgress({ location: APP_ICON }, async progress => {
    // Traced through the service, 5 becomes 0.05, a missing increment counts as 1 and gives 0.01,
    // -1 stays -1, and 80 gives 0.8. The last -1 expected below comes from the clean-up after the
    // failure.
    for (const increment of [5, undefined, -1, 80]) progress.report({ increment });
    throw new Error('offline');
  });
  await expect(work).rejects.toThrow('offline');
  expect(shell.callsOf('window.setProgressBar')).toEqual([[0.05], [0.01], [-1], [0.8], [-1]]);
  expect(apiSender.dataOf('task-created')).toEqual([]);
});
