/*
 * Exercises the answers to a page's requests about engines, from the channel a page calls to a
 * Docker engine started for these tests. Each call of openPage builds a registry, a task manager
 * and a recorded page of its own, while the engine and its images are shared by the tests.
 * Long-running operations answer the request and also send messages to a caller id; for logs,
 * shells and builds the tests must confirm messages, or the flow stops. What the page was sent,
 * the state of the tasks and the engine itself are then compared.
 */
import { stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { PAGE_OPENED_CHANNEL } from '@velkor-desktop/core-api/api-sender';
import { containers } from '@velkor-desktop/core-api/bridge/containers';
import { engineSecrets } from '@velkor-desktop/core-api/bridge/engineSecrets';
import { images } from '@velkor-desktop/core-api/bridge/images';
import { manifests } from '@velkor-desktop/core-api/bridge/manifests';
import { networks } from '@velkor-desktop/core-api/bridge/networks';
import { pods } from '@velkor-desktop/core-api/bridge/pods';
import { volumes } from '@velkor-desktop/core-api/bridge/volumes';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { PRINT_MUCH } from '@velkor-desktop/testing/printMuch';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { startImageRegistry } from '@velkor-desktop/testing/startImageRegistry';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { afterAll, expect, test, vi } from 'vitest';
import { PageRequests } from '../ipc/PageRequests.ts';
import { PageStreams } from '../ipc/PageStreams.ts';
import { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import { createTestContainerRegistry } from '../testing/createTestContainerRegistry.ts';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { VelkorEngine } from '../testing/VelkorEngine.ts';
import { handleEngineRequests } from './handleEngineRequests.ts';

/**
 * One engine serves the whole file, so a container or tag that a test leaves behind is still there
 * for those after it.
 */
const docker = await startDockerEngine();
afterAll(() => docker.dispose());

vi.spyOn(console, 'log').mockReturnValue();
/**
 * The id follows from the name given to connect: "docker" becomes "test.docker", as "velkor"
 * becomes "test.velkor" further down.
 */
const engineId = 'test.docker';
const provider = { name: 'docker', endpoint: { socketPath: docker.socketPath } };

/**
 * Wires the handlers to a fake shell. Whatever the handlers send to the page is kept in page.sent,
 * from which repliesTo picks the messages of one caller, reduced to the last part of the channel
 * name and the payload.
 */
async function openPage() {
  const { registry, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  const { taskManager, apiSender } = await createTestTaskManager();
  const shell = new RecordingShell();
  const page = shell.windows.create({}).webContents;
  const cancellationTokenRegistry = new CancellationTokenRegistry();
  const dialogRegistry = { openDialog: vi.fn() };
  const navigationManager = { navigateToImageBuild: vi.fn() };
  const telemetry = { track: vi.fn() };
  const requests = new PageRequests(shell.messages, () => true);
  // The handlers have to be registered before the first askFor, since that invokes them through
  // the same shell.messages.
  handleEngineRequests(
    requests,
    registry,
    { taskManager, cancellationTokenRegistry, dialogRegistry, navigationManager, apiSender, telemetry },
    new PageStreams(requests, (...message) => page.send(...message)),
  );
  /** As a page does that was loaded anew. */
  const reload = (): void => shell.messages.send(page, PAGE_OPENED_CHANNEL);
  const askFor = (channel: string, ...args: unknown[]): Promise<unknown> =>
    shell.messages.invoke(page, channel, ...args);
  const ask = (operation: keyof typeof containers.operations, ...args: unknown[]): Promise<unknown> =>
    askFor(containers.channel(operation), ...args);
  const pull = (...args: unknown[]): Promise<unknown> =>
    askFor(images.channel('pullImage'), provider, ...args);
  /** What the page was sent for a caller. */
  const repliesTo = (callerId: number) =>
    page.sent
      .filter(([, id]) => id === callerId)
      .map(([channel, , ...payload]) => [channel.split(/[:-]/).at(-1), ...payload]);
  /** The bridge does so with each message when the page has taken it. */
  const confirm = (operation: keyof typeof containers.operations | 'buildImage', callerId: number): void => {
    // A confirmation goes back on the very channel the data came on and carries only the caller
    // id. Builds belong to the images area, all other operations used here to containers.
    const channel =
      operation === 'buildImage'
        ? images.replyChannel(operation, 'onData')
        : containers.replyChannel(operation, 'onData');
    shell.messages.send(page, channel, callerId);
  };
  const askImages = (operation: keyof typeof images.operations, ...args: unknown[]): Promise<unknown> =>
    askFor(images.channel(operation), ...args);
  // Each task manager numbers its tasks from 1 in the order they start, so taskOf(1) is the first
  // task of this page.
  const taskOf = (number: number) => taskManager.getTask(`task-${number}`);
  return {
    ...{ ask, askImages, askFor, connect, pull, taskOf, navigationManager, registry, reload },
    ...{ repliesTo, confirm, cancellationTokenRegistry, apiSender, taskManager, dialogRegistry },
  };
}

test('a log goes on only as the page takes it, and ends when the page cancels it', async () => {
  const { ask, repliesTo, confirm, cancellationTokenRegistry } = await openPage();
  const containerId = await docker.docker('run', '--detach', 'busybox', ...PRINT_MUCH);
  const cancellableTokenId = cancellationTokenRegistry.createCancellationTokenSource();
  // The request is answered while the log still runs; the log itself arrives as messages to caller
  // 1.
  await ask('logsContainer', { engineId, containerId, onDataId: 1, cancellableTokenId });
  await eventually(() => expect(repliesTo(1).length).toBeGreaterThan(1));
  // Gives messages that shouldn't come the time to arrive; without the wait the upper limit below
  // would prove nothing.
  await sleep(300);
  const [first, second, ...rest] = repliesTo(1);
  expect(first).toEqual(['onData', 'first-message', '']);
  expect(second).toEqual(['onData', 'data', expect.stringContaining('x\n')]);
  // Without a single confirmation, at most three messages may have been sent, however much the
  // container prints.
  expect(rest.length).toBeLessThan(2);
  // Each attempt confirms once, so the log moves on step by step until a fourth message is there.
  await eventually(() => {
    confirm('logsContainer', 1);
    expect(repliesTo(1).length).toBeGreaterThan(3);
  });

  cancellationTokenRegistry.getCancellationTokenSource(cancellableTokenId)?.cancel();
  // Counted right after the cancellation, so that the comparison below sees only what is sent from
  // then on.
  const { length } = repliesTo(1);
  await eventually(() => {
    confirm('logsContainer', 1);
    // The end must be the sole message after the cancellation: text still held back for the page
    // is dropped, not delivered.
    expect(repliesTo(1).slice(length)).toEqual([['onData', 'end', '']]);
  });
  await docker.docker('rm', '--force', containerId);
});

test('a shell goes on while nobody looks, with its screen, and ends with the application', async () => {
  const { ask, reload, repliesTo, confirm, registry } = await openPage();
  const id = await docker.docker('run', '--detach', 'busybox', 'sleep', '100');
  // Two shells run in the same container at once. The result of each request is the caller id, by
  // which later calls name the shell.
  const ids = await Promise.all([1, 2].map(callerId => ask('shellInContainer', engineId, id, callerId)));
  expect(ids).toEqual([{ result: 1 }, { result: 2 }]);
  // Confirms before it reads, so that polling it keeps the output coming; a plain read would wait
  // for text that is held back.
  const output = (callerId: number): string => {
    confirm('shellInContainer', callerId);
    return repliesTo(callerId)
      .map(([, text]) => text)
      .join('');
  };
  await ask('shellInContainerResize', 2, 100, 30);
  // The numbers from seq stay on the normal screen while vi draws over it, so both have to be
  // found again after the reload.
  await ask('shellInContainerSend', 2, 'seq 3; vi /notes\n');
  await eventually(() => expect(output(2)).toContain('/notes 1/1'));
  // The leading i puts vi into insert mode; only "written" becomes text.
  await ask('shellInContainerSend', 2, 'iwritten');
  await eventually(() => expect(output(2)).toContain('written'));
  await ask('shellInContainerDetach', 2);
  // Caller 2 is detached by now, so this must not reach vi. The content of the file shows it
  // further down.
  await ask('shellInContainerSend', 2, 'lost');

  reload();
  // A new caller id asks for a shell in the same container and is given the one that was left
  // running, not a fresh one.
  expect(await ask('shellInContainer', engineId, id, 3)).toEqual({ result: 3 });
  await ask('shellInContainerResize', 3, 100, 30);
  // Caller 3 never saw the earlier output, so finding both the numbers and the text of vi means
  // that the screen was replayed. The s flag lets the dot cross line ends.
  await eventually(() => expect(output(3)).toMatch(/1\r\n2\r\n3.*written/s));
  // The escape character ends insert mode; without it, ":wq" would be typed into the file.
  await ask('shellInContainerSend', 3, ' more\x1b');
  await eventually(() => expect(output(3)).toContain('- /notes'));
  await ask('shellInContainerSend', 3, ':wq\n');
  // Exactly "written more" means that vi lived through the reload and that "lost" never arrived.
  await eventually(async () => expect(await docker.docker('exec', id, 'cat', '/notes')).toBe('written more'));

  const programs = (): Promise<string> => docker.docker('exec', id, 'ps', '-o', 'args');
  await ask('shellInContainerSend', 3, 'vi /other\n');
  await eventually(async () => expect(await programs()).toContain('vi /other'));
  // Stands for the end of the application: disposing of the shells must also end the programs
  // inside the container.
  await registry.shells.asyncDispose();
  // The container's own sleep goes on, so ps still works; the m flag checks the start of each line
  // for vi or sh.
  await eventually(async () => expect(await programs()).not.toMatch(/^(vi|sh)/m));
  await eventually(() => {
    // The end comes after the last output has been taken.
    confirm('shellInContainer', 3);
    expect(repliesTo(3).at(-1)).toEqual(['onEnd']);
  });
  // Input for a shell that has ended is ignored without an error, as the page may still send some
  // before it learns of the end.
  expect(await ask('shellInContainerSend', 3, 'late')).toEqual({});
  await docker.docker('rm', '--force', id);
});

test('the connection to a container’s own process ends when the page leaves it or is loaded anew', async () => {
  const { ask, reload, repliesTo } = await openPage();
  // The index serves as caller id: caller 0 leaves by detaching, caller 1 by a reload. So 0 has to
  // work as an id too.
  for (const [callerId, leave] of [() => ask('attachContainerDetach', 0), reload].entries()) {
    // This program ends with the first connection to it.
    const id = await docker.docker('create', '--interactive', 'busybox', 'cat');
    await docker.docker('start', id);
    await ask('attachContainer', engineId, id, callerId);
    await ask('attachContainerSend', callerId, 'hello\n');
    await eventually(() =>
      expect(repliesTo(callerId)).toEqual([['onData', expect.stringContaining('hello')]]),
    );
    await leave();
    // docker wait returns only once the container has stopped, and prints its exit code. The 0
    // shows that cat met the end of its input and wasn't killed.
    expect(await docker.docker('wait', id)).toBe('0');
    await docker.docker('rm', id);
  }
});

test('statistics come for the page that is there now', async () => {
  const { ask, reload, repliesTo } = await openPage();
  const id = await docker.docker('run', '--detach', 'busybox', 'sleep', '100');
  // This first stream belongs to the page before the reload; its result isn't needed, since the
  // reload has to end it.
  await ask('getContainerStats', engineId, id, 1);
  await eventually(() => expect(repliesTo(1)).not.toEqual([]));
  reload();
  // The same caller id is used again on purpose: the end of the old stream must not be taken for
  // the end of the new one. Object() allows destructuring a value of unknown type.
  const { result } = Object(await ask('getContainerStats', engineId, id, 1));
  const { length } = repliesTo(1);
  await eventually(() => expect(repliesTo(1).length).toBeGreaterThan(length));
  // Neither the old stream nor the new one may have reported an end to the page that is there now.
  expect(repliesTo(1).flat()).not.toContain('onEnd');
  // Stopping goes by the id that the request returned, not by the caller id.
  await ask('stopContainerStats', result);
  await eventually(() => expect(repliesTo(1).at(-1)).toEqual(['onEnd']));
  await docker.docker('rm', '--force', id);
});

test('exports and imports are tasks, which tell of their failures', async () => {
  const { ask, apiSender, taskManager, dialogRegistry } = await openPage();
  // A container that was only created is enough, since an export reads its file system and needs
  // no running process.
  const id = await docker.docker('create', 'busybox', 'true');
  const outputTarget = join(await createTemporaryFolder(), 'export.tar');
  expect(await ask('exportContainer', engineId, { id, outputTarget })).toEqual({});
  // A size above one megabyte shows that the file system itself was written and not just an error
  // or an empty archive.
  expect((await stat(outputTarget)).size).toBeGreaterThan(1_000_000);
  const imageTag = 'localhost:5000/app:v1';
  expect(await ask('importContainer', { provider, archivePath: outputTarget, imageTag })).toEqual({});
  expect(await docker.docker('image', 'inspect', '--format={{.RepoTags}}', imageTag)).toBe(`[${imageTag}]`);

  // The title drops the "sha256:" and keeps at most twelve characters of the id, so this task is
  // called "Exporting gone".
  await ask('exportContainer', engineId, { id: 'sha256:gone', outputTarget });
  const tasks = apiSender.dataOf('task-updated');
  expect(tasks).toMatchObject([
    { name: `Exporting ${id.slice(0, 12)}`, status: 'success', action: 'Open folder' },
    { name: `Importing ${imageTag}`, status: 'success' },
    {
      name: 'Exporting gone',
      status: 'failure',
      error: expect.stringMatching(
        /^Something went wrong while trying to export container: No such container/,
      ),
    },
  ]);
  // The first task is the successful export; running its action "Open folder" must open exactly
  // one dialog.
  await taskManager.execute('task-1');
  expect(dialogRegistry.openDialog).toHaveBeenCalledOnce();

  // Overwrites the exported archive with nothing; the import has to name the empty file in its
  // error.
  await writeFile(outputTarget, '');
  const empty = await ask('importContainer', { provider, archivePath: outputTarget, imageTag: 'empty' });
  expect(JSON.stringify(empty)).toContain('export.tar is empty');
});

test('a pull is a task, which tells the page of its progress and which the page may cancel', async () => {
  await startImageRegistry(docker);
  const { pull, reload, repliesTo, cancellationTokenRegistry, taskManager } = await openPage();
  const name = 'localhost:5000/app';
  const tokenId = cancellationTokenRegistry.createCancellationTokenSource();
  // Not awaited yet, because the cancellation has to arrive while the request is open.
  const cancelled = pull(name, 1, undefined, tokenId);
  cancellationTokenRegistry.getCancellationTokenSource(tokenId)?.cancel();
  expect(await cancelled).toHaveProperty('error');

  // Both pulls share caller 2 and are under way when the page is reloaded.
  const pulls = [pull(name, 2), pull('localhost:5000/none', 2)];
  reload();
  const [before, failed] = await Promise.all(pulls);
  // The reload doesn't stop a pull: the first still succeeds and the second fails for its own
  // reason, the missing image.
  expect([before, failed]).toEqual([{}, { error: expect.anything() }]);
  // Messages for a caller of the old page must not reach the new one, which may use the same ids.
  expect(repliesTo(2)).toEqual([]);

  // The image is there from the pull before, so the engine reports it as up to date, and under
  // ":latest", as the name has no tag.
  expect(await pull(name, 3)).toEqual({});
  expect(repliesTo(3)).toContainEqual([
    'onData',
    { status: `Status: Image is up to date for ${name}:latest` },
  ]);
  const title = `Pulling ${name}`;
  // The tasks are listed in the order of the calls: the cancelled pull, the two across the reload
  // and the last one. Only a pull that was given a token is cancellable.
  expect([1, 2, 3, 4].map(number => taskManager.getTask(`task-${number}`))).toMatchObject([
    { name: title, status: 'canceled', cancellable: true, cancellationTokenSourceId: tokenId },
    { name: title, status: 'success', cancellable: false },
    {
      name: 'Pulling localhost:5000/none',
      status: 'failure',
      error: expect.stringMatching(
        /^Something went wrong while trying to pull localhost:5000\/none: .*not found.*;$/,
      ),
    },
    { name: title, status: 'success' },
  ]);
});

test('a push is a task, which fails with what comes long after the request is answered', async () => {
  const { askImages, repliesTo, taskOf } = await openPage();
  const name = 'localhost:5001/app';
  await docker.docker('tag', 'busybox', name);
  // The empty answer says only that the push was started; its failure comes later as messages. An
  // unknown engine is reported the same way and doesn't reject the request.
  expect(await askImages('pushImage', engineId, name, 1)).toEqual({});
  expect(await askImages('pushImage', 'gone', name, 2)).toEqual({});
  // The end comes last even after a failure, so the message before it holds the error text.
  await eventually(() => expect(repliesTo(1).at(-1)).toEqual(['onData', 'end', '']));
  const [, , text] = repliesTo(1).at(-2) ?? [];
  expect(text).toMatch(/no basic auth credentials/);
  // The task must fail with the same text that the page was shown.
  expect(taskOf(1)).toMatchObject({ name: `Push image '${name}'`, status: 'failure', error: text });
  expect(repliesTo(2)).toEqual([
    ['onData', 'error', 'no engine matching this engine'],
    ['onData', 'end', ''],
  ]);
  expect(taskOf(2).status).toBe('failure');
});

test('a build is a task, which leads back to the page’s form and can be cancelled', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const {
    askImages,
    repliesTo,
    confirm,
    taskOf,
    apiSender,
    navigationManager,
    taskManager,
    cancellationTokenRegistry,
  } = await openPage();
  const folder = await createTemporaryFolder();
  // The sleep holds the build in its second step, long enough for the cancellation to meet it
  // while it runs.
  await writeFile(join(folder, 'Containerfile'), 'FROM busybox AS base\nRUN sleep 100');
  const tokenId = cancellationTokenRegistry.createCancellationTokenSource();
  // The 7 is the number by which the task finds its way back to the form, and "base" is the target
  // stage, which the title shows in brackets.
  const build = askImages(
    'buildImage',
    ...[folder, 'Containerfile', 'app', '', provider, 1, tokenId, {}, 7, 'base', false],
  );
  // The build is held up until its output is taken, so each attempt confirms before it looks for
  // the second step.
  await eventually(() => {
    confirm('buildImage', 1);
    expect(repliesTo(1)).toContainEqual(['onData', 'stream', expect.stringContaining('[2/2]')]);
  });
  expect(taskOf(1)).toMatchObject({ name: 'Building image app (base)', status: 'in-progress' });
  cancellationTokenRegistry.getCancellationTokenSource(tokenId)?.cancel();
  await eventually(() => {
    confirm('buildImage', 1);
    expect(repliesTo(1).at(-1)).toEqual(['onData', 'finish', expect.stringContaining('abort')]);
  });
  // In the loop above the confirmation precedes the check, so the finish message that ended the
  // loop hasn't been confirmed yet.
  confirm('buildImage', 1);
  expect(await build).toHaveProperty('error');
  expect(taskOf(1).status).toBe('canceled');
  expect(apiSender.dataOf('build-image-task-update')).toContain(7);
  // Running the task's action has to open the form with the number 7 that was given to the build.
  await taskManager.execute('task-1');
  expect(navigationManager.navigateToImageBuild).toHaveBeenCalledExactlyOnceWith(7);
  log.mockRestore();
});

test('a build goes on only as the page takes its output, which isn’t answered once more', async () => {
  const { askImages, repliesTo, confirm, connect } = await openPage();
  // Of a long output, the newer builder of Docker engines tells only the beginning.
  const velkor = await VelkorEngine.start(docker);
  connect('velkor', velkor.socketPath, 'velkor');
  const folder = await createTemporaryFolder();
  // Lines of 1000 letters, cut off at 20,000,000 bytes: far more than one message should hold.
  const lines = `yes ${'x'.repeat(1000)} | head -c 20000000`;
  await writeFile(join(folder, 'Containerfile'), `FROM busybox\nRUN ${lines}`);
  const engine = { name: 'velkor', endpoint: { socketPath: velkor.socketPath } };
  const build = askImages('buildImage', folder, 'Containerfile', 'app', '', engine, 1);
  await eventually(() => expect(repliesTo(1)).toHaveLength(1));
  await sleep(500);
  // After half a second with no confirmation there is still only the first message, so the build
  // waits for the page.
  expect(repliesTo(1)).toHaveLength(1);

  await eventually(() => {
    confirm('buildImage', 1);
    expect(repliesTo(1).at(-1)).toEqual(['onData', 'finish', '']);
  });
  confirm('buildImage', 1);
  // The result holds the image id alone. The output was already sent as messages and would
  // otherwise cross to the page twice.
  expect(await build).toEqual({ result: [{ aux: { ID: expect.any(String) } }] });
  // Adds up the text of all messages; more than 20 million characters means that nothing was lost
  // while the build was held up.
  expect(repliesTo(1).reduce((length, [, , text]) => length + String(text).length, 0)).toBeGreaterThan(2e7);
  velkor.dispose();
});

test('the task of an update tells what became of the images', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const { askImages, taskOf } = await openPage();
  await docker.docker('tag', 'busybox', 'other');
  const images = ['busybox', 'gone'].map(id => ({ engineId, id }));
  await askImages('updateImages', images.slice(0, 1));
  // One image is asked for, yet the title counts three, so the number isn't that of the requested
  // images.
  expect(taskOf(1)).toMatchObject({ name: 'Image update: 3 up to date', status: 'success' });
  await askImages('updateImages', images);
  // One failure makes the whole task fail, but the title still counts what is up to date, and the
  // error names the image.
  expect(taskOf(2)).toMatchObject({
    ...{ name: 'Image update: 3 up to date, 1 failed', status: 'failure' },
    error: expect.stringMatching(/^gone: .*No such image/i),
  });
  log.mockRestore();
});

test('the page deletes what it shows: it is told of a refusal, but not that somebody else was faster', async () => {
  const { connect, askFor } = await openPage();
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, ({ url = '' }, response) => {
    if (url.includes('/events')) return;
    response.writeHead(url.includes('used') ? 409 : 404).end('{"message":"no"}');
  });
  connect('velkor', socketPath, 'velkor');
  for (const channel of [
    containers.channel('deleteContainer'),
    images.channel('deleteImage'),
    pods.channel('removePod'),
    volumes.channel('removeVolume'),
    networks.channel('removeNetwork'),
    engineSecrets.channel('removeSecret'),
    manifests.channel('removeManifest'),
  ]) {
    // A 404 on deletion means that the thing is gone already, which is what the page wanted, so it
    // counts as success.
    expect(await askFor(channel, 'test.velkor', 'gone'), channel).toEqual({});
    // A 409 means that it is still there, so the page must get the error. The channel is passed as
    // the message to tell which area failed.
    expect(await askFor(channel, 'test.velkor', 'used'), channel).toHaveProperty('error');
  }
});
