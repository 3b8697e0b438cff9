/*
 * Saves images to archives and loads them again, partly between two Docker engines and partly from
 * a small socket server that answers slowly, breaks off or sends too little. The first two tests
 * look at what is written and loaded, the last at what remains in the folder after a failure. In
 * that last test a temporary file stands beside the target while a save runs, so counting the
 * files in the folder tells how far it has come.
 */
import { readdir, readFile, utimes, writeFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { join } from 'node:path';
import { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { temporaryPath } from '@velkor-desktop/system/abandonedFiles';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { create } from 'tar';
import { afterAll, expect, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';

/**
 * Two separate engines, so that an image found in the second can only have come there through the
 * archive.
 */
const [docker, other] = await Promise.all([startDockerEngine(), startDockerEngine()]);
afterAll(() => Promise.all([docker.dispose(), other.dispose()]));

vi.spyOn(console, 'log').mockReturnValue();
vi.setConfig({ testTimeout: 30_000 });
/**
 * The colon and the asterisk in the name are there for the file name that is derived from the
 * engine id further down.
 */
const provider = { name: 'other: *', endpoint: { socketPath: other.socketPath } };

async function connectBoth() {
  const { registry, connect, apiSender } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  connect('other: *', other.socketPath);
  return { archives: registry.imageArchives, apiSender, folder: await createTemporaryFolder() };
}

test('images of one engine are one file, which another engine can load; those of several are a file for each', async () => {
  const { archives, folder, apiSender } = await connectBoth();
  await docker.docker('tag', 'busybox', 'first');
  await docker.docker('tag', 'busybox', 'second');
  const images = ['first', 'second'].map(id => ({ engineId: 'test.docker', id }));
  const file = join(folder, 'both.tar');
  const ofKilledProcess = temporaryPath(join(folder, 'unfinished-archive'));
  await writeFile(ofKilledProcess, 'half');
  // Dates the file back to 1970, so that it counts as left behind long ago. A save into this
  // folder clears it away, as the listing at the end shows.
  await utimes(ofKilledProcess, 0, 0);
  // With images of a single engine the target is the archive itself; with several engines, as
  // below, it is a folder.
  await archives.saveImages({ images, outputTarget: file });
  await archives.loadImages({ provider, archives: [file] });
  await other.docker('image', 'inspect', 'first', 'second');
  await eventually(() => expect(apiSender.dataOf('image-loadfromarchive-event')).not.toEqual([]));

  const several = [
    ...images,
    { engineId: 'test.other: *', id: 'busybox' },
    { engineId: 'test.gone', id: 'x' },
  ];
  // The engine that is gone makes the call fail and is named in the message, but the archives of
  // the other two are still written.
  await expect(archives.saveImages({ images: several, outputTarget: folder })).rejects.toThrow(
    'Unable to save images x. Error: No running provider for the matching images',
  );
  // The engine id is escaped for the file name: "test.other: *" becomes "test.other%3A %2A", while
  // the space stays.
  expect((await readdir(folder)).toSorted()).toEqual([
    'both.tar',
    expect.stringMatching(/^test\.docker-images-\d{14}\.tar$/),
    expect.stringMatching(/^test\.other%3A %2A-images-\d{14}\.tar$/),
  ]);
});

test('an archive that can’t be loaded keeps no other from being loaded', async () => {
  const { archives, folder } = await connectBoth();
  const [broken, sound] = [join(folder, 'broken.tar'), join(folder, 'sound.tar')];
  await writeFile(broken, 'no archive');
  await docker.docker('tag', 'busybox', 'third');
  await archives.saveImage('test.docker', 'third', sound);
  // The sound archive comes last, so it is loaded only if neither the broken nor the missing one
  // stops the loop.
  const loading = archives.loadImages({ provider, archives: [broken, join(folder, 'none'), sound] });
  // Both failures are gathered in one error, a line for each, in the order of the archives.
  await expect(loading).rejects.toThrow(
    /^Unable to load .*broken.tar. Error: .+\nUnable to load .*none. Error: ENOENT/,
  );
  expect(await other.docker('images', '--quiet', 'third')).not.toBe('');
});

test('a save that is cancelled or breaks off leaves nothing but the older archive', async () => {
  const folder = await createTemporaryFolder();
  const source = await createTemporaryFolder();
  const file = join(folder, 'app.tar');
  await writeFile(file, 'older');
  const { registry, connect } = await createTestContainerRegistry();
  // Replaced by each save below, so that one server can misbehave in a different way each time.
  let answer = (_response: ServerResponse): void => {};
  let asked: URL | undefined;
  let Architecture = 'arm64';
  const socketPath = join(await createTemporaryFolder(), 'slow.sock');
  await startSocketServer(socketPath, ({ url }, response) => {
    asked = new URL(url ?? '', 'http://engine');
    if (asked.pathname === '/images/get') answer(response);
    else if (asked.pathname === '/images/app/json')
      response.end(JSON.stringify({ Os: 'linux', Architecture }));
  });
  connect('slow', socketPath);

  // Starts a save and runs onAsked once the engine is asked for the archive, so a test can cancel
  // or break off at that very moment.
  const save = async (onAsked: (source: CancellationTokenSource, response: ServerResponse) => unknown) => {
    const source = new CancellationTokenSource();
    answer = response => void onAsked(source, response);
    await registry.imageArchives.saveImage('test.slow', 'app', file, source.token);
  };
  // Cancelled before the engine has sent anything.
  await expect(save(source => source.cancel())).rejects.toThrow('saveImage operation canceled');
  const late = save(async (source, response) => {
    response.write('half');
    // Two files mean that the older archive and the temporary one are both there, so the
    // cancellation falls in the middle of writing.
    await eventually(async () => expect(await readdir(folder)).toHaveLength(2));
    source.cancel();
  });
  await expect(late).rejects.toThrow('The operation was aborted');
  // Destroys the connection only after the first bytes are out, so the save has begun when it
  // breaks.
  const broken = save((_source, response) => {
    response.write('half', () => response.destroy());
  });
  await expect(broken).rejects.toThrow('aborted');
  // Of an image for several platforms, kind takes one alone.
  expect(asked?.searchParams.get('platform')).toBe('{"os":"linux","architecture":"arm64"}');
  await writeFile(join(source, 'zeros'), Buffer.alloc(5000));
  await writeFile(join(source, 'text'), 'x'.repeat(5000));
  await create({ file: join(source, 'whole.tar'), cwd: source }, ['zeros', 'text']);
  const whole = await readFile(join(source, 'whole.tar'));
  // Engines refuse a platform that is named in part.
  Architecture = '';
  // The cuts fall after the first 512-byte block, inside the file of zeros, and just before the
  // two zero blocks that end a tar. The second shows that zeros within a file aren't taken for the
  // end.
  for (const length of [512, 4096, whole.length - 1024]) {
    const shortened = save((_source, response) => response.end(whole.subarray(0, length)));
    await expect(shortened).rejects.toThrow('broke off before the end of the archive');
    expect(asked?.search).toBe('?names=app');
  }
  const unfinished = save(async (_source, response) => {
    response.write('half');
    await eventually(async () => expect(await readdir(folder)).toHaveLength(2));
    // Disposing must both break off the running save and wait until its temporary file is gone, as
    // the folder is read right afterwards.
    await registry.archiveFiles.asyncDispose();
    expect(await readdir(folder)).toEqual(['app.tar']);
  });
  await expect(unfinished).rejects.toThrow('aborted');
  expect(await readdir(folder)).toEqual(['app.tar']);
  // The archive that was there before keeps its content through all the failed saves, since none
  // of them wrote to it directly.
  expect(await readFile(file, 'utf8')).toBe('older');
});
