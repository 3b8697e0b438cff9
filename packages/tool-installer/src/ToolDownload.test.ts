/*
 * Runs ToolDownload with real files in a temporary folder and a release server of its own in place
 * of GitHub. The set-up before each test replaces the shared fake API, server, folder and `saw`,
 * so a test only publishes releases, downloads the newest one and looks at what lies in the `bin`
 * folder. What the folder lists matters as much as the program's content, since leftovers of a
 * download would show up there.
 */
import { mkdir, readdir, readFile, rm, stat, utimes, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { authentication, window } from '@velkor-desktop/api';
import { type FakeApi, startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { GitHubReleases } from './GitHubReleases.ts';
import { ToolDownload } from './ToolDownload.ts';
import { checksumFile, type ReleaseServer } from './testing/ReleaseServer.ts';
import { startReleaseServer } from './testing/startReleaseServer.ts';

const repository = 'acme/saw';
let fake: FakeApi;
let server: ReleaseServer;
let storagePath: string;
let saw: ToolDownload;

// The fake API has to start before `saw` is made: the constructor reads `env.isWindows` once, to
// fix the program's path.
beforeEach(async () => {
  fake = startFakeApi();
  // Answers as a user who closes the list without a choice. A test that needs the offer reads it
  // from the recorded calls.
  window.showQuickPick = async () => undefined;
  server = await startReleaseServer();
  storagePath = await createTemporaryFolder();
  const releases = new GitHubReleases(repository, server.address);
  const tool = {
    name: 'saw',
    displayName: 'Saw',
    getLatestReleases: () => releases.grabLatestsReleasesMetadata(),
    // The asset is the one for linux and amd64 whatever platform the fake API plays, so the
    // Windows test downloads `saw-linux` too.
    findProgram: (release: Parameters<typeof releases.findProgram>[0]) =>
      releases.findProgram(release, 'saw-linux', { os: 'linux', arch: 'amd64' }),
  };
  saw = new ToolDownload(tool, storagePath);
});

async function downloadLatest(): Promise<string> {
  const latest = await saw.getLatestVersionAsset();
  if (!latest) throw new Error('There is no release');
  return saw.download(latest);
}

test('offers the five newest stable releases, without the installed one', async () => {
  // Of the stable releases, the five newest are v2.7.0 to v2.3.0. The installed 2.5.0 is taken out
  // after that cut, so four are offered and v2.2.0 doesn't move up.
  for (const minor of [1, 2, 3, 4, 5, 6]) server.releases.push({ repository, tag: `v2.${minor}.0` });
  server.releases.push({ repository, tag: 'v3.0.0-rc.1', prerelease: true });
  server.releases.push({ repository: 'acme/hammer', tag: 'v9.0.0' });
  server.releases.push({ repository, tag: 'v2.7.0', name: 'Seven' });

  // The installed version comes without the `v` that the tags have; it matches v2.5.0 only because
  // the prefix is removed before comparing.
  await expect(saw.promptUserForVersion('2.5.0')).resolves.toBeUndefined();
  const [[offered, options] = []] = fake.callsOf('window.showQuickPick');
  expect(offered).toMatchObject(['Seven', 'v2.6.0', 'v2.4.0', 'v2.3.0'].map(label => ({ label })));
  expect(options).toEqual({ placeHolder: 'Select Saw version to download' });
});

test('downloads a program that runs, and tells nobody but GitHub who the user is', async () => {
  const account = { id: 'me', label: 'Me' };
  authentication.getSession = async () => ({ id: '1', accessToken: 'secret', account, scopes: [] });
  const script = '#!/bin/sh\necho sawing';
  // The program stands on a later page of the list.
  const others = Object.fromEntries(Array.from({ length: 150 }, (_, index) => [`other-${index}`, '']));
  // The 150 other assets are spread first, which puts the program and its checksum at places 151
  // and 152.
  const assets = { ...others, 'saw-linux': script, 'saw-linux.sha256': checksumFile('saw-linux', script) };
  server.releases.push({ repository, tag: 'v1.0.0', assets });

  const path = await downloadLatest();
  expect(path).toBe(join(storagePath, 'bin', 'saw'));
  // The mask drops the bits for the kind of file: 0o100755 becomes 0o755.
  expect((await stat(path)).mode & 0o777).toBe(0o755);
  expect(await readFile(path, 'utf-8')).toBe(script);
  // Leaves out the requests for the lists. Those for the assets themselves must alternate between
  // carrying the token and not carrying it.
  const asked = server.requests.filter(request => request.path.includes('/releases/assets/'));
  expect(asked.map(({ authorization }) => authorization)).toEqual([
    'Bearer secret',
    undefined,
    'Bearer secret',
    undefined,
  ]);
});

test('a server that stands in for GitHub learns nothing of who the user is there', async () => {
  authentication.getSession = async () => ({
    id: '1',
    accessToken: 'secret',
    account: { id: 'me', label: 'Me' },
    scopes: [],
  });
  // No address is given to `GitHubReleases` below, so it has to take the server from this
  // variable. There is a session with a token, and still the one request must go without it.
  vi.stubEnv('VELKOR_DESKTOP_RELEASES_URL', server.address);
  onTestFinished(() => void vi.unstubAllEnvs());
  await new GitHubReleases(repository).grabLatestsReleasesMetadata();
  expect(server.requests.map(({ authorization }) => authorization)).toEqual([undefined]);
});

// Each row has the end of the test's name, what breaks the next download, and the expected
// message. A string need only be part of the message. The steps are awaited, as closing the server
// takes time.
test.each<[string, () => unknown, string | RegExp]>([
  [
    'the content is not what was published',
    () => {
      // The checksum belongs to `good` while the server hands out `evil`. It is also published
      // under the ending `.sha256sum`, where other tests use `.sha256`.
      const assets = { 'saw-linux': 'evil', 'saw-linux.sha256sum': checksumFile('saw-linux', 'good') };
      server.releases.push({ repository, tag: 'v2.0.0', assets });
    },
    'The download of saw is damaged: its checksum is not the published one',
  ],
  [
    'the checksum is unreadable',
    () => {
      const assets = { 'saw-linux': 'new', 'saw-linux.sha256': '<html>' };
      server.releases.push({ repository, tag: 'v2.0.0', assets });
    },
    'The published checksum of saw is unreadable',
  ],
  [
    'there is none for this machine',
    () => server.releases.push({ repository, tag: 'v2.0.0', assets: { 'saw-plan9': '' } }),
    'No asset found for linux and amd64',
  ],
  [
    'GitHub refuses',
    () => {
      // Makes the server refuse, so the message must carry both the status and the server's own
      // words.
      server.failure = { status: 403, message: 'API rate limit exceeded' };
    },
    /^HTTP error: 403 Forbidden from .+: API rate limit exceeded$/,
  ],
  ['the network is gone', () => server.dispose(), 'does not answer: '],
])('keeps the former program when %s', async (_, breakIt, message) => {
  // v1.0.0 is downloaded while all is well. The second attempt must fail and leave both its
  // content and a folder with nothing else in it.
  server.addProgram(repository, 'v1.0.0', 'saw-linux', 'old');
  const path = await downloadLatest();
  await breakIt();
  await expect(downloadLatest()).rejects.toThrow(message);
  expect(await readFile(path, 'utf-8')).toBe('old');
  expect(await readdir(saw.getExtensionStorageBin())).toEqual(['saw']);
});

test('gives up a download that is stuck', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // Must come before the download starts, or its timeout would run on the real clock. Only these
  // two functions are faked; other timers go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
    for (const spy of [log, warn]) spy.mockRestore();
  });
  server.releases.push({ repository, tag: 'v1.0.0', assets: { 'saw-linux': 'program' } });
  server.isStuck = true;
  const download = downloadLatest();
  // The expectation is attached before the clock moves. Otherwise the download would reject with
  // nobody listening, which counts as an unhandled rejection.
  const failure = expect(download).rejects.toThrow('Nothing more has come for 30 seconds');
  // The unfinished file shows that the download is under way. Until the folder exists `readdir`
  // throws, and `waitFor` tries again.
  await vi.waitFor(async () => {
    expect(await readdir(saw.getExtensionStorageBin())).toHaveLength(1);
  });
  await vi.advanceTimersByTimeAsync(30_000);
  await failure;
  expect(await readdir(saw.getExtensionStorageBin())).toEqual([]);
});

test('removes what a killed download has left behind', async () => {
  server.addProgram(repository, 'v1.0.0', 'saw-linux', 'program');
  const latest = await saw.getLatestVersionAsset();
  if (!latest) throw new Error('There is no release');
  let unfinished = '';
  // `use` gets the new program before it takes its final place, which is how the test learns the
  // name of the unfinished file.
  const path = await saw.download(latest, async program => {
    unfinished = program;
  });
  // The process that was killed had the number that this one has.
  await writeFile(unfinished, 'half a program');
  // Dates the file to 1970, so that it counts as left behind and not as a download that is still
  // going on.
  await utimes(unfinished, 0, 0);
  await downloadLatest();
  expect(await readdir(dirname(path))).toEqual(['saw']);
});

test('on Windows, a program that runs gives way to the new one, and is removed later', async () => {
  server.addProgram(repository, 'v1.0.0', 'saw-linux', 'program');
  // `saw` was made before the platform changed, so its path stays without `.exe`.
  startFakeApi({ platform: 'win32' });
  // Like the file of such a program, a folder can be moved away, but not be replaced by a file or deleted as one.
  await mkdir(saw.path, { recursive: true });
  await utimes(saw.path, 0, 0);
  expect(await readFile(await downloadLatest(), 'utf-8')).toBe('program');
  // The first download has put its program at `saw.path` and moved the folder aside under another
  // name, which is looked up here.
  const former = (await readdir(saw.getExtensionStorageBin())).find(name => name !== 'saw');
  if (!former) throw new Error('The program that runs is gone');
  // It has ended.
  const path = join(saw.getExtensionStorageBin(), former);
  await rm(path, { recursive: true });
  // A plain file under the same name can be deleted, like a program that has ended. Writing it
  // sets the present time, so it is dated back again before the next download.
  await writeFile(path, 'former program');
  await utimes(path, 0, 0);
  await downloadLatest();
  expect(await readdir(saw.getExtensionStorageBin())).toEqual(['saw']);
});

test('goes on without a checksum when the project publishes none', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  server.releases.push({ repository, tag: 'v1.0.0', assets: { 'saw-linux': 'program' } });
  expect(await readFile(await downloadLatest(), 'utf-8')).toBe('program');
  // The missing checksum is worth exactly one warning and doesn't stop the download.
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});
