/*
 * Tests the build form against a fake engine whose builds run until the test ends them. Each
 * request is recorded in `builds` with functions to send output, finish or fail, so a test can
 * decide what happens while a form is left, cancelled or reopened. Output is sent under the key
 * that came with the request, and terminals are read from their buffers without being put on the
 * page. Tests take requests in order through `nextBuild`, and await the promise of `form.build()`
 * once the engine has finished.
 */
import '../../testing/fakePage.ts';
import type { ImageBuildCallback } from '@velkor-desktop/core-api/bridge/images';
import type { ImageBuildProgress } from '@velkor-desktop/core-api/image-progress';
import { Terminal } from '@xterm/xterm';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo } from '../../testing/providerRecords.ts';
import { BuildImageForm } from './BuildImageForm.svelte.ts';
import { reattachBuildCallbacks } from './buildEvents.ts';

interface EngineBuild {
  name: string | undefined;
  platform: string;
  buildArguments: Record<string, string> | undefined;
  target: string | undefined;
  tell: (event: Parameters<ImageBuildCallback>[1], text: string) => void;
  end: (reports?: ImageBuildProgress[]) => void;
  fail: (message: string) => void;
}

const provider = containerConnectionInfo({ name: 'chosen' });
let builds: EngineBuild[];
let cancelled: number[];

beforeEach(() => {
  builds = [];
  cancelled = [];
  // Tokens count from 1 in every test, so the first build can be cancelled by 1 and the second by
  // 2.
  let tokens = 0;
  page.answer({
    pathRelative: async (_from, to) => to,
    getCancellableTokenSource: async () => ++tokens,
    cancelToken: async token => void cancelled.push(token),
    buildImage: (...request) => {
      const [, , name, platform, , key, callback, , buildArguments, , target] = request;
      // The promise stays open until the test calls `end` or `fail`, which leaves time for output
      // and cancelling in between.
      const { promise, resolve, reject } = Promise.withResolvers<ImageBuildProgress[]>();
      builds.push({
        name,
        platform,
        buildArguments,
        target,
        tell: (event, text) => callback(key, event, text),
        end: (reports = []) => resolve(reports),
        fail: message => reject(new Error(message)),
      });
      return promise;
    },
  });
});

function openForm(platforms = 'linux/amd64') {
  const form = new BuildImageForm();
  Object.assign(form.info, {
    containerImageName: 'app',
    containerFilePath: '/src/Containerfile',
    containerBuildContextDirectory: '/src',
    containerBuildPlatform: platforms,
    buildArgs: [
      { key: 'VERSION', value: '2' },
      { key: 'EMPTY', value: '' },
    ],
    target: 'release',
    selectedProvider: provider,
  });
  // Output ends its lines with a bare `\n`; without `convertEol` the next line would start below
  // the end of the last one instead of at the left.
  const terminal = new Terminal({ cols: 80, rows: 20, convertEol: true });
  const leave = form.attach(terminal);
  return {
    form,
    // Stands for leaving the page: the terminal is detached first, then the form disposed of. The
    // build itself goes on.
    leave: () => {
      leave();
      form.dispose();
    },
    read: () => readLines(terminal),
  };
}

/**
 * The buffer has at least as many rows as the screen, so the empty ones at the end are cut off. If
 * all are empty, `findLastIndex` gives -1 and the result is an empty list.
 */
function readLines({ buffer }: Terminal): string[] {
  const lines = Array.from(
    { length: buffer.active.length },
    (_, row) => buffer.active.getLine(row)?.translateToString(true) ?? '',
  );
  return lines.slice(0, lines.findLastIndex(line => line !== '') + 1);
}

/**
 * Waits, since the form has asynchronous work to do before it asks the engine. The count must be
 * exactly `index + 1`, so builds have to be fetched in order, and one request too many fails the
 * test.
 */
async function nextBuild(index: number): Promise<EngineBuild> {
  await expect.poll(() => builds.length).toBe(index + 1);
  const build = builds[index];
  if (!build) throw new Error('The engine was asked for no build');
  return build;
}

test('who leaves a build and comes back finds all of its output', async () => {
  const { form, leave } = openForm();
  const ended = form.build();
  const build = await nextBuild(0);
  const lines = Array.from({ length: 10_000 }, (_, index) => `line ${index}`);
  for (const line of lines.slice(0, 6000)) build.tell('stream', `${line}\n`);
  // Taken before leaving, as the task's id is what a new form needs to find the build again.
  const { taskId } = form.info;
  leave();
  // Engines send what they have got, which may end within a line.
  build.tell('stream', `${lines.slice(6000, 9000).join('\n')}\nline 90`);

  const back = openForm();
  back.form.show(taskId);
  expect(back.form.info.buildRunning).toBe(true);
  build.tell('stream', `00\n${lines.slice(9001).join('\n')}\n`);
  // The engine reports the same failure twice, as an event and by rejecting, yet the output below
  // has it once.
  build.tell('error', 'exit code 3');
  build.fail('exit code 3');
  await ended;
  await expect.poll(back.read).toEqual([...lines, 'Error: exit code 3']);
  expect(back.form.info).toMatchObject({ buildFinished: true, containerImageName: 'app' });

  // What is changed in the form is another build's.
  back.form.info.containerImageName = 'other';
  back.leave();
  const later = openForm();
  later.form.show(taskId);
  expect(later.form.info.containerImageName).toBe('app');
  await expect.poll(later.read).toHaveLength(10_001);
  later.leave();

  // Its output may be long, and without its task nobody finds it again.
  page.send('build-image-task-delete', taskId);
  // With its task deleted the build is forgotten, so `show` finds nothing to fill the form with.
  const { form: last } = openForm();
  last.show(taskId);
  expect(last.info.buildImageKey).toBeUndefined();
});

test('of a very long output the end is kept', async () => {
  const { form, leave } = openForm();
  const ended = form.build();
  const build = await nextBuild(0);
  const text = `${'x'.repeat(1023)}\n`.repeat(1024);
  for (let megabytes = 0; megabytes < 40; megabytes++) build.tell('stream', text);
  build.tell('stream', 'last\n');
  const stream = vi.fn();
  const key = form.info.buildImageKey ?? '';
  // Attaching anew replays what has been kept, in the first call of `stream`, which makes its size
  // measurable without a terminal.
  reattachBuildCallbacks(key, { stream, error: () => {}, end: () => {} });
  const [kept = ''] = stream.mock.calls[0] ?? [];
  expect(kept.length).toBeLessThan(20 * text.length);
  // A whole first line shows that the beginning was cut between lines and not within one.
  expect(kept).toMatch(/^x{1023}\n/);
  expect(kept).toMatch(/x\nlast\n$/);
  build.end();
  await ended;
  leave();
});

test('a build that is still being cancelled leaves the next one alone', async () => {
  const { form, leave, read } = openForm();
  const firstEnded = form.build();
  const first = await nextBuild(0);
  const firstId = form.info.taskId;
  // Returns while the engine's promise is still open, so the form is free for another build before
  // the first has really ended.
  await form.cancel();
  expect(cancelled).toEqual([1]);
  expect(form.info).toMatchObject({ buildRunning: false, buildFinished: true });

  const secondEnded = form.build();
  const second = await nextBuild(1);
  second.tell('stream', 'second\n');
  // Late output and the late failure of the first build must reach neither the terminal nor the
  // state of the second, whose token 2 is still needed to cancel it.
  first.tell('stream', 'first\n');
  first.fail('The operation was aborted');
  await firstEnded;
  expect(form.info).toMatchObject({ buildRunning: true, buildFinished: false, cancellableTokenId: 2 });
  await expect.poll(read).toEqual(['second']);
  await form.cancel();
  expect(cancelled).toEqual([1, 2]);
  second.end();
  await secondEnded;

  form.show(firstId);
  // The late output is kept with its own build, and the engine's message about the abort gives way
  // to one that speaks of cancelling.
  await expect.poll(read).toEqual(['first', 'Error: The build has been cancelled.']);
  leave();
});

test('images for several platforms are joined by a manifest on the same engine', async () => {
  const manifests: unknown[] = [];
  page.answer({
    canCreateManifest: async ({ name }) => name === provider.name,
    createManifest: async options => {
      manifests.push(options);
      return { engineId: 'velkor.chosen', Id: '1' };
    },
  });
  const { form, leave, read } = openForm('linux/amd64,linux/arm64');
  const ended = form.build();
  // The image's id is in the report that has `aux.ID`; others, such as the `stream` one, are
  // passed over.
  (await nextBuild(0)).end([{ stream: 'a' }, { aux: { ID: 'sha256:1' } }]);
  (await nextBuild(1)).end([{ aux: { ID: 'sha256:2' } }]);
  await ended;
  // The images of the single platforms are built without a name, which goes to the manifest that
  // joins them.
  const asked = { name: undefined, buildArguments: { VERSION: '2' }, target: 'release' };
  expect(builds).toMatchObject([
    { ...asked, platform: 'linux/amd64' },
    { ...asked, platform: 'linux/arm64' },
  ]);
  const images = ['containers-storage:1', 'containers-storage:2'];
  expect(manifests).toEqual([{ images, name: 'app', provider }]);

  // Without one of them there is nothing to join.
  const failed = form.build();
  (await nextBuild(2)).end([{ aux: { ID: 'sha256:1' } }]);
  // Ends without an id for the second platform, so the count of manifests has to stay at one.
  (await nextBuild(3)).end([]);
  await failed;
  expect(manifests).toHaveLength(1);
  await expect.poll(() => read().join('')).toContain('has not told which image it has built for linux/arm64');

  form.info.selectedProvider = containerConnectionInfo({ displayName: 'Docker' });
  await form.build();
  // Still the four builds from before: an engine that can't join images is turned down before
  // anything is built.
  expect(builds).toHaveLength(4);
  await expect.poll(() => read().join('')).toContain("Docker can't join the images of several platforms.");
  leave();
});

// The cases share one form and depend on their order. From `/h` to `/home/app/Containerfile` the
// path is typed on, so the folder follows from `/` to `/home/app`; `/home/other/Containerfile` is
// another file, and the folder stays.
test('the context is the folder of the Containerfile as its path is typed, and stays with another Containerfile', () => {
  const form = new BuildImageForm();
  const { info } = form;
  for (const [path, folder] of [
    ['/h', '/'],
    ['/home/app/Containerfile', '/home/app'],
    ['/home/other/Containerfile', '/home/app'],
    ['', ''],
    ['C:\\w', 'C:/'],
    ['C:\\work\\app\\Containerfile', 'C:/work/app'],
  ] as const) {
    // Emptying the folder as well lets the form fill it in again for the Windows paths, whose
    // backslashes become slashes.
    if (!path) info.containerBuildContextDirectory = '';
    form.setContainerfile(path);
    expect(info.containerBuildContextDirectory).toBe(folder);
  }
  info.containerBuildContextDirectory = '/mine';
  form.setContainerfile('C:\\work\\app\\Containerfile.dev');
  expect(info.containerBuildContextDirectory).toBe('/mine');

  // It is the user's own, although the form would have filled in the same.
  form.setContainerfile('/work/D');
  // `/work` is also what the form would derive from `/work/D`. Typing on to `/work/Docker/C` would
  // move a derived folder to `/work/Docker`, but one set by hand has to stay, even after going
  // back to `/work/D`.
  form.setContext('/work');
  form.setContainerfile('/work/Docker/C');
  form.setContainerfile('/work/D');
  form.setContainerfile('/work/Docker/Containerfile');
  expect(info.containerBuildContextDirectory).toBe('/work');
  form.dispose();
});
