import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { TaskManager } from '../../tasks/TaskManager.ts';

/** Shows in the task manager how a push is going. What becomes of it only the callback hears. */
export async function pushInTask(
  taskManager: Pick<TaskManager, 'createTask'>,
  imageName: string,
  push: (callback: TextStreamCallback) => Promise<void>,
  callback: TextStreamCallback,
): Promise<void> {
  const task = taskManager.createTask({ title: `Push image '${imageName}'` });
  const tell: TextStreamCallback = (event, text) => {
    if (event === 'error') task.error = text;
    if (event === 'end' && task.status === 'in-progress') task.status = 'success';
    callback(event, text);
  };
  try {
    await push(tell);
  } catch (error: unknown) {
    tell('error', messageOf(error));
    tell('end', '');
  }
}
