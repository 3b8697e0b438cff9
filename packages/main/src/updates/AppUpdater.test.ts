/*
 * Drives the updater through the events of a recording shell and through the commands `update` and
 * `version`, without a real download or dialog. `startUpdater` builds it on test services, hands
 * out the prepared answers and records the questions. The tests then look at the status bar entry,
 * the tasks, the data sent to the page and the titles of the questions. Answers are used up one by
 * one, so their order has to match that of the questions.
 */
import type { MessageBoxAnswer, MessageBoxOptions } from '@velkor-desktop/core-api/message-box';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { product } from '../product/product.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { AppUpdater } from './AppUpdater.ts';

const REMINDER = 'preferences.update.reminder';

// Vitest runs the returned function after each test, which gives the console back.
beforeEach(() => {
  for (const method of ['debug', 'error', 'log'] as const) vi.spyOn(console, method).mockReturnValue();
  return () => vi.restoreAllMocks();
});

/** The application 1.2.3, whose user gives these answers to its questions, the first one first. */
async function startUpdater(
  answers: MessageBoxAnswer[] = [],
  platform: NodeJS.Platform = 'darwin',
  settings: Record<string, unknown> = {},
) {
  const services = await createTestTaskManager();
  const { taskManager, apiSender, statusBarRegistry, commandRegistry, configurationRegistry } = services;
  // Settings are stored before `init`, so that the updater finds them when it starts.
  for (const [key, value] of Object.entries(settings)) {
    await configurationRegistry.updateConfigurationValue(key, value);
  }
  const shell = new RecordingShell();
  const questions: MessageBoxOptions[] = [];
  const messageBox = {
    showMessageBox: async (options: MessageBoxOptions) => {
      questions.push(options);
      // Once the answers have run out, a question gets an empty one, like a box closed without a
      // choice.
      return answers.shift() ?? {};
    },
  };
  const openReleaseNotes = vi.fn(async () => {});
  const appUpdater = new AppUpdater(
    messageBox,
    configurationRegistry,
    statusBarRegistry,
    commandRegistry,
    taskManager,
    apiSender,
    { openReleaseNotes },
    shell,
    createTestHost({ platform }),
    product,
  );
  appUpdater.init();
  onTestFinished(() => appUpdater.dispose());
  // Looked up anew on each call by the text of the running version, so a test sees the current
  // state of the entry.
  const entry = () =>
    statusBarRegistry.getStatusBarEntries().find(({ entry }) => entry.text === 'v1.2.3')?.entry;
  const titles = () => questions.map(({ title }) => title);
  return {
    ...services,
    appUpdater,
    shell,
    updater: shell.updater,
    questions,
    titles,
    openReleaseNotes,
    entry,
  };
}

test('a newer version is offered, downloaded as a task and installed', async () => {
  const { shell, updater, titles, entry, apiSender, appUpdater, taskManager } = await startUpdater([
    { response: 'Update now' },
    { response: 'Restart' },
  ]);
  // Held open by the test, so that progress can be reported while the download is still going on.
  const download = Promise.withResolvers<unknown>();
  // Replaced before the event, because the first answer, `Update now`, leads straight to the
  // download.
  updater.downloadUpdate = () => download.promise;
  updater.emit('update-available', { version: '1.3.0' });
  expect(entry()).toMatchObject({ tooltip: 'Update available', command: 'update', highlight: true });
  expect(apiSender.dataOf('app-update-available')).toEqual([true]);
  expect(appUpdater.updateAvailable()).toBe(true);

  await vi.waitFor(() =>
    expect(taskManager.listTasks()).toMatchObject([{ name: 'Downloading v1.3.0 update' }]),
  );
  updater.emit('download-progress', { percent: 41.6 });
  // The task shows whole percents: 41.6 becomes 42.
  expect(taskManager.listTasks()).toMatchObject([{ progress: 42 }]);
  updater.emit('update-downloaded', { version: '1.3.0', downloadedFile: '/tmp/update.zip' });
  download.resolve([]);
  // Checked without an `await` after `resolve`, so it is the event `update-downloaded` that ends
  // the task, not the settled promise.
  expect(taskManager.listTasks()).toMatchObject([{ name: 'Update v1.3.0 downloaded', status: 'success' }]);
  await vi.waitFor(() => expect(shell.callsOf('updater.quitAndInstall')).toHaveLength(1));
  expect(titles()).toEqual(['Update Velkor Desktop?', 'Restart Velkor Desktop?']);
});

test('the version is shown, too, when the updater has nothing to say', async () => {
  const { entry } = await startUpdater();
  // No event is emitted here, yet the entry must appear with the running version.
  await vi.waitFor(() => expect(entry()).toMatchObject({ tooltip: 'Using version v1.2.3' }));
});

test('a download that fails says so, and can be tried again', async () => {
  // The two empty answers are for the notice of the failure and for the second offer.
  const { updater, titles, commandRegistry, taskManager } = await startUpdater(
    [{ response: 'Update now' }, {}, {}],
    'win32',
    { [REMINDER]: 'never' },
  );
  expect(updater.disableDifferentialDownload).toBe(true);
  updater.downloadUpdate = async () => {
    throw new Error('disk full');
  };
  updater.emit('update-available', { version: '1.3.0' });
  // With the reminder set to `never` the event alone asks nothing; the command below still does.
  expect(titles()).toEqual([]);
  await commandRegistry.executeCommand('update');
  expect(taskManager.listTasks()).toMatchObject([
    { status: 'failure', error: 'Unable to download v1.3.0 update: Error: disk full' },
  ]);
  // A failed download must not block the next try: the offer comes up again.
  await commandRegistry.executeCommand('update');
  expect(titles()).toEqual(['Update Velkor Desktop?', 'Update Failed', 'Update Velkor Desktop?']);
});

test.each([
  { dropdownIndex: 0, reminder: 'startup' },
  { dropdownIndex: 1, reminder: 'never' },
])(
  'after the choice $dropdownIndex of "Later" the reminder is $reminder',
  async ({ dropdownIndex, reminder }) => {
    const { commandRegistry, configurationRegistry } = await startUpdater([
      { response: 'Later', dropdownIndex },
    ]);
    // Runs the command with the argument `startup`, unlike the test above, which gives none. The
    // choice in the dropdown is then stored as the setting.
    await commandRegistry.executeCommand('update', 'startup');
    expect(configurationRegistry.getConfiguration().get(REMINDER)).toBe(reminder);
  },
);

// Two ways to have no updates: a platform without them, and a setting that turns them off on
// macOS. In both the entry leads to `version` and the command `update` is not registered.
test.each<{ platform: NodeJS.Platform; settings?: Record<string, unknown>; detail?: string }>([
  { platform: 'linux' },
  {
    platform: 'darwin',
    settings: { 'preferences.update.appUpdate': false },
    detail: 'No update available',
  },
])('on $platform with $settings nothing is looked for', async ({ platform, settings, detail }) => {
  const updates = await startUpdater([{ response: 'View Release Notes' }], platform, settings);
  const { shell, apiSender, appUpdater, commandRegistry, entry, questions } = updates;
  expect(shell.callsOf('updater.checkForUpdates')).toEqual([]);
  expect(commandRegistry.hasCommand('update')).toBe(false);
  expect(appUpdater.updateAvailable()).toBe(false);
  expect(entry()).toMatchObject({ tooltip: 'Using version v1.2.3', command: 'version' });
  await commandRegistry.executeCommand('version');
  expect(questions).toMatchObject([{ message: 'Using version v1.2.3' }]);
  // Compared on its own, since `toMatchObject` would say nothing about a missing detail: on Linux
  // it has to be undefined.
  expect(questions[0]?.detail).toBe(detail);
  // The answer `View Release Notes` sends exactly one message to the page.
  expect(apiSender.dataOf('show-release-notes')).toHaveLength(1);
});
