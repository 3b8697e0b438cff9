import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import type { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test } from 'vitest';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { NotificationRegistry } from './NotificationRegistry.ts';

let apiSender: RecordingApiSender;
let shell: RecordingShell;
let registry: NotificationRegistry;

beforeEach(async () => {
  const services = await createTestTaskManager();
  apiSender = services.apiSender;
  shell = new RecordingShell();
  registry = new NotificationRegistry(apiSender, services.taskManager, shell);
});

const titles = (): string[] => registry.getNotifications().map(({ title, body }) => `${title} ${body}`);

test('the newest comes first and takes the place of its like', () => {
  const options = { extensionId: 'a.b', type: 'info' } as const;
  registry.addNotification({ ...options, title: 'Update', body: '1' });
  registry.addNotification({ ...options, title: 'Update', body: '2' });
  registry.addNotification({ ...options, title: 'Engine', body: '3' });
  registry.addNotification({ ...options, extensionId: 'core', title: 'Update', body: '4' });
  // Body 2 replaces body 1, which has the same extension and title. Body 4 shares the title but
  // comes from another extension, so both remain.
  expect(titles()).toEqual(['Update 4', 'Engine 3', 'Update 2']);

  registry.registerExtension('a.b').dispose();
  expect(titles()).toEqual(['Update 4']);
});

test('a notification is on the desktop and among the tasks, and leaves all places when it is disposed', () => {
  const notification = registry.addNotification({
    extensionId: 'core',
    title: 'Settings',
    body: 'Of `C:\\*.json` and `` a`b ``, **2 * 3** may be [damaged files](https://a.example) \\*',
    type: 'warn',
    silent: true,
  });
  // In quoted code the backslash before the star stays, while the escaped star at the end loses
  // its backslash.
  const body = 'Of C:\\*.json and a`b, 2 * 3 may be damaged files *';
  expect(apiSender.dataOf('task-created')).toMatchObject([{ name: 'Settings', body, status: 'success' }]);
  expect(shell.calls).toEqual([
    ['createNotification', { title: 'Settings', body, silent: true }],
    ['notification.show'],
  ]);

  notification.dispose();
  expect(apiSender.dataOf('task-removed')).toHaveLength(1);
  expect(shell.calls.at(-1)).toEqual(['notification.close']);
  // One update is for adding and one for removing.
  expect(apiSender.dataOf('notifications-updated')).toHaveLength(2);
  expect(registry.getNotifications()).toEqual([]);
});
