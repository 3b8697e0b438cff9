/*
 * Drives the tool registry the way a page does, through request channels, with real tasks and
 * streams behind them and a recording shell in place of windows. The first test follows one tool
 * through installing, a failing update and removal, and compares answers, streamed messages and
 * tasks. The second works on the registry directly and checks who owns an id and its handlers
 * after a replacement.
 */
import type { CliToolInstaller, CliToolOptions } from '@velkor-desktop/api';
import { cliTools } from '@velkor-desktop/core-api/bridge/cliTools';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, test, vi } from 'vitest';
import { PageRequests } from '../ipc/PageRequests.ts';
import { PageStreams } from '../ipc/PageStreams.ts';
import { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import { TaskConnectionHelper } from '../tasks/TaskConnectionHelper.ts';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { CliToolRegistry } from './CliToolRegistry.ts';
import { handleCliToolRequests } from './handleCliToolRequests.ts';

const extension = {
  id: 'a.b',
  label: 'B',
  version: '1.0.0',
  publisher: 'a',
  name: 'b',
  extensionPath: '/extensions/b',
};
/**
 * Has neither version nor installation source, like a tool that isn't installed yet.
 */
const kind: CliToolOptions = { name: 'kind', displayName: 'Kind', markdownDescription: 'Makes clusters' };

async function createPage() {
  const { taskManager, apiSender } = await createTestTaskManager();
  const registry = new CliToolRegistry(apiSender);
  const shell = new RecordingShell();
  const page = shell.windows.create({}).webContents;
  const requests = new PageRequests(shell.messages, () => true);
  const streams = new PageStreams(requests, (...message) => page.send(...message));
  const tasks = new TaskConnectionHelper(new CancellationTokenRegistry(), taskManager);
  const navigateToCliTools = vi.fn();
  handleCliToolRequests(requests, registry, tasks, { navigateToCliTools }, streams);
  // Failures come back as an object with `error`, successes with `result`, so the tests compare
  // answers and needn't catch anything.
  const ask = (operation: keyof typeof cliTools.operations, ...args: unknown[]) =>
    shell.messages.invoke(page, cliTools.channel(operation), ...args);
  return { registry, taskManager, apiSender, page, ask, navigateToCliTools };
}

test('the page installs, updates and removes a tool, each as a task with a log', async () => {
  const { registry, taskManager, apiSender, page, ask, navigateToCliTools } = await createPage();
  // Silences console.error, as the update below is meant to fail; restored at the end.
  const failure = vi.spyOn(console, 'error').mockReturnValue();
  const tool = registry.createCliTool(extension, { ...kind, images: { icon: 'kind.svg' } });
  const installer: CliToolInstaller = {
    selectVersion: async latest => (latest ? '2.0.0' : '1.0.0'),
    doInstall: async logger => {
      logger.log('downloading');
      // The installer reports the outcome itself: the registry's installCliTool just runs
      // doInstall and leaves the tool's version alone.
      tool.updateVersion({ version: '1.0.0', path: '/bin/kind', installationSource: 'extension' });
    },
    doUninstall: async () => {},
  };
  tool.registerInstaller(installer);
  // Names a fixed version, which is what makes the selection of an update version fail further
  // down.
  tool.registerUpdate({ version: '2.0.0', doUpdate: () => Promise.reject(new Error('offline')) });

  expect(await ask('selectCliToolVersionToInstall', 'a.b.kind', true)).toEqual({ result: '2.0.0' });
  // No version is given, hence 'latest' in the task's name. The last argument is the number under
  // which the log messages of this run come back.
  await ask('installCliTool', 'a.b.kind', undefined, 1);
  // What the update didn't name is as before.
  const description = { displayName: 'Kind', description: 'Makes clusters', images: { icon: 'kind.svg' } };
  const installed = { ...description, version: '1.0.0', path: '/bin/kind', newVersion: '2.0.0' };
  // canUpdate holds because doInstall set the source to 'extension'; before that it would be
  // false.
  expect(await ask('getCliToolInfos')).toMatchObject({
    result: [{ ...installed, canUpdate: true, canInstall: true }],
  });
  expect(await ask('selectCliToolVersionToUpdate', 'a.b.kind')).toMatchObject({
    error: { message: 'No updater registered for a.b.kind' },
  });
  expect(await ask('updateCliTool', 'a.b.kind', '2.0.0', 2)).toMatchObject({ error: { message: 'offline' } });
  // doUninstall does nothing here, so the cleared version and path come from the registry, which
  // calls uninstall on the tool afterwards.
  await ask('uninstallCliTool', 'a.b.kind', 3);
  expect(registry.getCliTool('a.b.kind')).toMatchObject({ version: undefined, path: undefined });
  expect(apiSender.dataOf('cli-tool-change').at(-1)).toBe('a.b.kind');

  // Two channels serve three operations: the removal reports on the one for installing, as run 3
  // shows.
  const [installs, updates] = ['installCliTool', 'updateCliTool'].map(
    name => `provider-registry:${name}-onData`,
  );
  // Every run closes with 'finish', the failed update too, after its 'error'.
  expect(page.sent).toEqual([
    [installs, 1, 'log', ['downloading']],
    [installs, 1, 'finish'],
    [updates, 2, 'error', [expect.any(Error)]],
    [updates, 2, 'finish'],
    [installs, 3, 'finish'],
  ]);
  // The removal's task names v1.0.0 although the tool has no version by now, so the name has to be
  // composed before the removal.
  expect(['task-1', 'task-2', 'task-3'].map(id => taskManager.getTask(id))).toMatchObject([
    { name: 'Installing kind latest', status: 'success' },
    {
      name: 'Updating kind to v2.0.0',
      error: 'Something went wrong while trying to update kind: Error: offline',
    },
    { name: 'Uninstalling kind v1.0.0', status: 'success' },
  ]);
  // Executing the finished task leads to the page of the tools.
  await taskManager.execute('task-1');
  expect(navigateToCliTools).toHaveBeenCalledOnce();
  // The registry alone would resolve quietly for an unknown id; over the channel it is an error.
  expect(await ask('installCliTool', 'a.b.helm', undefined, 4)).toMatchObject({
    error: { message: 'cannot find cli tool with id a.b.helm' },
  });
  failure.mockRestore();
});

test('a tool that another has replaced takes nothing away from it', async () => {
  const { registry, apiSender } = await createPage();
  const update = { version: '2.0.0', doUpdate: async () => {} };
  const installer = { selectVersion: async () => '', doInstall: async () => {}, doUninstall: async () => {} };
  const former = registry.createCliTool(extension, kind);
  const formerUpdate = former.registerUpdate(update);
  const tool = registry.createCliTool(extension, { ...kind, installationSource: 'extension' });
  const replaced = tool.registerUpdate(update);
  // Spreading makes a new object, so the registry can tell this handler from the one before.
  tool.registerUpdate({ ...update, version: '3.0.0' });
  // Stale in two ways: this registration was replaced on the same tool, and the next one belongs
  // to the former tool, though both hold the same `update` object. Neither may remove version
  // 3.0.0.
  replaced.dispose();
  formerUpdate.dispose();
  // The id now belongs to the newer tool, so this must leave the list as it is.
  former.dispose();
  expect(registry.getCliToolInfos()).toMatchObject([{ newVersion: '3.0.0', canUpdate: true }]);

  // The user's own: others may tell of it, not change it.
  tool.registerInstaller(installer);
  tool.updateVersion({ version: '1.0.0', installationSource: 'external' });
  // Both handlers are registered, so the two false values come from the 'external' source alone.
  expect(registry.getCliToolInfos()).toMatchObject([{ canUpdate: false, canInstall: false }]);
  tool.dispose();
  expect(registry.getCliTools()).toEqual([]);
  // Two tools were disposed but one removal was sent: the former tool no longer held the id.
  expect(apiSender.dataOf('cli-tool-remove')).toEqual(['a.b.kind']);
});
