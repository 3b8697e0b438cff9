/*
 * Runs two operations through the helper, one that succeeds and one that fails, against a task
 * manager and a token registry. It then compares what the log received with what the tasks say.
 */
import { expect, test, vi } from 'vitest';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';
import { TaskConnectionHelper } from './TaskConnectionHelper.ts';

test('the page follows the log of a creation to its end, and the task tells how it went', async () => {
  const { taskManager } = await createTestTaskManager();
  const tokens = new CancellationTokenRegistry();
  const tokenId = tokens.createCancellationTokenSource();
  const logger = { log: vi.fn(), warn: vi.fn(), error: vi.fn(), onEnd: vi.fn() };
  const helper = new TaskConnectionHelper(tokens, taskManager);
  const failure = new Error('no such driver');
  const request = {
    logger,
    title: 'Creating Kind provider',
    navigateToTask: vi.fn(async () => {}),
    executeErrorMsg: (error: unknown) => `Something went wrong: ${error}`,
  };

  await helper.withTask({
    ...request,
    tokenId,
    execute: async (logger, token) => {
      // The operation gets the very token the page can cancel, not a copy.
      expect(token).toBe(tokens.getCancellationTokenSource(tokenId)?.token);
      logger.log('pulling', 'node');
    },
  });
  // No source has the id 99, so the operation gets no token, yet it runs and fails like any other.
  const failing = helper.withTask({ ...request, tokenId: 99, execute: () => Promise.reject(failure) });
  await expect(failing).rejects.toBe(failure);

  expect(logger.log).toHaveBeenCalledExactlyOnceWith('pulling', 'node');
  // The log receives the error itself, while the task below holds the text made by
  // executeErrorMsg.
  expect(logger.error).toHaveBeenCalledExactlyOnceWith(failure);
  // Once for each run, so the log is closed after a failure too.
  expect(logger.onEnd).toHaveBeenCalledTimes(2);
  expect(taskManager.getTask('task-1')).toMatchObject({
    status: 'success',
    // The task manager can cancel it, too.
    cancellationTokenSourceId: tokenId,
  });
  expect(taskManager.getTask('task-2').error).toBe('Something went wrong: Error: no such driver');
  await taskManager.execute('task-2');
  expect(request.navigateToTask).toHaveBeenCalledOnce();
});
