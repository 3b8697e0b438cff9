import { expect, test, vi } from 'vitest';
import { createLogHandler } from '../ipc/createLogHandler.ts';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';
import { TaskConnectionHelper } from './TaskConnectionHelper.ts';

const channel = 'provider-registry:taskConnection-onData';

test('the page follows the log of a creation to its end, and the task tells how it went', async () => {
  const { taskManager } = await createTestTaskManager();
  const tokens = new CancellationTokenRegistry();
  const tokenId = tokens.createCancellationTokenSource();
  const send = vi.fn();
  const helper = new TaskConnectionHelper((...args) => createLogHandler(send, ...args), tokens, taskManager);
  const failure = new Error('no such driver');
  const request = {
    loggerId: 4,
    title: 'Creating Kind provider',
    navigateToTask: vi.fn(async () => {}),
    executeErrorMsg: (error: unknown) => `Something went wrong: ${error}`,
  };

  await helper.withTask({
    ...request,
    tokenId,
    execute: async (logger, token) => {
      expect(token).toBe(tokens.getCancellationTokenSource(tokenId)?.token);
      logger.log('pulling', 'node');
    },
  });
  const failing = helper.withTask({ ...request, tokenId: 99, execute: () => Promise.reject(failure) });
  await expect(failing).rejects.toBe(failure);

  expect(send.mock.calls).toEqual([
    [channel, 4, 'log', ['pulling', 'node']],
    [channel, 4, 'finish'],
    [channel, 4, 'error', [failure]],
    [channel, 4, 'finish'],
  ]);
  expect(taskManager.getTask('task-1').status).toBe('success');
  expect(taskManager.getTask('task-2').error).toBe('Something went wrong: Error: no such driver');
  await taskManager.execute('task-2');
  expect(request.navigateToTask).toHaveBeenCalledOnce();
});
