/*
 * Runs real saves of settings against a file that can't be written, and follows the notification
 * from the first failure to the next success.
 */
import { mkdir, rm, rmdir } from 'node:fs/promises';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, test, vi } from 'vitest';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { NotificationRegistry } from './NotificationRegistry.ts';
import { notifyOfFailures } from './notifyOfFailures.ts';

test('the user knows of settings that can’t be saved, once and until they are', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { apiSender, taskManager } = await createTestTaskManager();
  const notifications = new NotificationRegistry(apiSender, taskManager, new RecordingShell());
  const settings = await createTestConfigurationRegistry();
  notifyOfFailures(notifications, settings.onDidSave, () => ({ title: 'Not saved', body: 'Settings' }));
  const file = settings.getSettingsFile();
  const change = async (size: number) => {
    await settings.updateConfigurationValue('test.size', size);
    await settings.asyncDispose();
  };

  await rm(file);
  // A folder in the file's place makes each save fail.
  await mkdir(file);
  await change(1);
  await change(2);
  // The notification comes only after a delay, so the test has to wait. The second failure finds
  // the timer already set.
  await eventually(async () => expect(notifications.getNotifications()).toHaveLength(1));
  await change(3);
  // Still id 1: the third failure added nothing, as the timer variable stays set after it has
  // fired.
  expect(notifications.getNotifications()).toMatchObject([
    { id: 1, title: 'Not saved', body: expect.stringMatching(/^Settings: `E.*`$/) },
  ]);

  await rmdir(file);
  await change(4);
  // The successful save disposed the notification.
  expect(notifications.getNotifications()).toEqual([]);
  vi.restoreAllMocks();
});
