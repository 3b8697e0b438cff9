/*
 * Runs real downloads against a local test registry and looks at the folder, the progress reports
 * and the errors that come out. Each test builds archives in memory, pushes them as layers,
 * publishes them as `latest` of one repository and downloads that image into a fresh folder. The
 * registry is shared by the tests, so switches that one test sets on it must be set back for the
 * next.
 */
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { gzipSync, zstdCompressSync } from 'node:zlib';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { type TestBlob, TokenRegistry } from '@velkor-desktop/testing/TokenRegistry';
import { create, WriteEntry } from 'tar';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { createTestImageRegistry } from '../testing/createTestImageRegistry.ts';
import { MediaType } from './Manifest.ts';

const remote = await TokenRegistry.start();
afterAll(() => remote.dispose());

/**
 * Builds a tar archive from paths and contents. A content that starts with `-> ` makes a symbolic
 * link instead of a file: `-> busybox` loses its first three characters and links to `busybox`.
 * `preservePaths` keeps a path such as `/stray` absolute, which the tests on stray paths need.
 */
async function archive(files: Record<string, string>, gzip = true): Promise<Uint8Array> {
  const entries = Object.entries(files).map(([path, content]) =>
    content.startsWith('-> ')
      ? new WriteEntry({ path, type: 'SymbolicLink', linkpath: content.slice(3) })
      : new WriteEntry({ path }, content),
  );
  return new Response(create({ gzip, preservePaths: true }, entries)).bytes();
}

/** What publishes an image and downloads it, with a temporary folder of the system's that must be empty after each download. */
async function setUp() {
  // The test of wrong sizes may have turned this off on the shared registry.
  remote.announcesLength = true;
  const folder = await createTemporaryFolder();
  const [target, temporary] = [join(folder, 'target'), join(folder, 'temporary')];
  await mkdir(temporary);
  const publish = async (layers: (TestBlob & { mediaType: string })[]): Promise<void> => {
    const config = { mediaType: MediaType.ociConfig, ...(await remote.push('app', Buffer.from('{}'))) };
    await remote.pushManifest('app', 'latest', { mediaType: MediaType.ociManifest, config, layers });
  };
  const { downloads } = createTestImageRegistry().registry;
  const progress: string[] = [];
  const download = async (
    options?: Parameters<typeof downloads.downloadAndExtractImage>[3],
  ): Promise<void> => {
    // Outside Windows, `tmpdir()` reads this variable at each call, so the download's working
    // folders land where the check below can see them.
    vi.stubEnv('TMPDIR', temporary);
    try {
      await downloads.downloadAndExtractImage(
        `${remote.location}/app`,
        target,
        report => void progress.push(report.message),
        options,
      );
    } finally {
      vi.unstubAllEnvs();
      // Being in `finally`, this also holds for downloads that fail or are cancelled.
      expect(await readdir(temporary)).toEqual([]);
    }
  };
  const push = async (content: Uint8Array, mediaType: string = MediaType.ociLayerGzip) => ({
    mediaType,
    ...(await remote.push('app', content)),
  });
  return { target, publish, push, download, progress };
}

test('lays the layers over each other', async () => {
  const { target, publish, push, download, progress } = await setUp();
  // The middle layer is 1024 zero bytes, which is just the end mark of a tar archive: a layer
  // without entries must not stop the ones after it. The last layer has Docker's media type, so
  // both gzip types are covered.
  const layers = [
    await push(await archive({ 'app/a': 'old', 'app/b': 'b' })),
    await push(gzipSync(Buffer.alloc(1024))),
    await push(await archive({ 'app/a': 'new' }), MediaType.dockerLayerGzip),
  ];
  await publish(layers);
  await download();
  expect(await readFile(join(target, 'app/a'), 'utf-8')).toBe('new');
  expect(await readdir(join(target, 'app'))).toEqual(['a', 'b']);
  // Sizes are those of the compressed layers, and the count runs on across layers, so the last
  // report reaches the full total.
  const total = layers.reduce((sum, { size }) => sum + size, 0);
  expect(progress.at(-1)).toBe(`Downloading ${layers[2]?.digest}.tar - 100% - (${total}/${total})`);
});

test('leaves out of an image for containers what only works in one', async () => {
  const { target, publish, push, download } = await setUp();
  // Two links lead out of the folder: `/bin/busybox` is absolute, and `../../run` climbs from
  // `var` to above the target. Both are left out, while `bin/ls` stays. The second layer then
  // needs `var/run` as a real folder to put `id` in.
  const files = {
    'bin/sh': '-> /bin/busybox',
    'var/run': '-> ../../run',
    'bin/ls': '-> busybox',
    'bin/busybox': 'b',
  };
  await publish([await push(await archive(files)), await push(await archive({ 'var/run/id': '1' }))]);
  await download({ isForContainers: true });
  expect((await readdir(target, { recursive: true })).sort()).toEqual([
    'bin',
    'bin/busybox',
    'bin/ls',
    'var',
    'var/run',
    'var/run/id',
  ]);
});

test.each([true, false])(
  'leaves links out on Windows, where few may make them (of an image for containers: %s)',
  async isForContainers => {
    const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
    // Restores the platform even when an expectation fails, so that later tests don't run as if on
    // Windows.
    onTestFinished(() => platform.mockRestore());
    const { target, publish, push, download } = await setUp();
    await publish([await push(await archive({ 'bin/ls': '-> busybox', 'bin/busybox': 'b' }))]);
    await download({ isForContainers });
    expect(await readdir(join(target, 'bin'))).toEqual(['busybox']);
  },
);

test('prefers layers that are compressed with Zstandard', async () => {
  const { target, publish, push, download } = await setUp();
  // The inner archive of the second layer is made without gzip, since Zstandard is its only
  // compression. `old` must be missing because the gzip layer isn't downloaded at all.
  await publish([
    await push(await archive({ old: '' })),
    await push(zstdCompressSync(await archive({ new: '' }, false)), MediaType.ociLayerZstd),
  ]);
  await download();
  expect(await readdir(target)).toEqual(['new']);
});

test('stops at an archive that is made to fill the disk', async () => {
  const { publish, push, download } = await setUp();
  // 16 MiB of zeros shrink to a tiny layer. Its size and digest are honest, so the download itself
  // passes and the failure comes from what follows it.
  await publish([await push(zstdCompressSync(Buffer.alloc(2 ** 24)), MediaType.ociLayerZstd)]);
  await expect(download()).rejects.toThrow('exceeds the limit of 1000: possible decompression bomb');
});

// The difference is added to the true size in the manifest. With a length announced, a difference
// of -1 is noticed from the header, before any content is read. Without one, the bytes are
// counted: one too many fails during the transfer, one too few at its end. The archive is smaller
// than 1000 bytes, so -1000 makes the size negative.
test.each([
  ['a negative size', true, -1000, 'Invalid size declared for layer'],
  ['a wrong size', true, -1, 'registry announced'],
  ['more than it declared', false, -1, 'exceeds its declared size of'],
  ['less than it declared', false, 1, 'size mismatch: expected'],
])('refuses a layer with %s', async (_case, announcesLength, difference, message) => {
  const { publish, push, download } = await setUp();
  const layer = await push(await archive({ a: 'a' }));
  remote.announcesLength = announcesLength;
  await publish([{ ...layer, size: layer.size + difference }]);
  await expect(download()).rejects.toThrow(message);
});

test.each(['the network is silent', 'the user cancels'])('gives up a download when %s', async reason => {
  const { publish, push, download, progress } = await setUp();
  await publish([await push(await archive({ a: 'a' }))]);
  remote.isStuck = true;
  // Only the timeouts are faked, so that network and file work go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
    remote.isStuck = false;
  });
  const user = new AbortController();
  // The expectation is attached before the failure is provoked, so the rejection is never left
  // unhandled.
  const failure = expect(download({ signal: user.signal })).rejects.toThrow(
    reason === 'the user cancels' ? 'This operation was aborted' : 'Nothing more has come for 30 seconds',
  );
  // One report means that content has begun to arrive, so the download is given up in mid-transfer
  // and not while it connects.
  await vi.waitFor(() => expect(progress).toHaveLength(1));
  if (reason === 'the user cancels') user.abort();
  else await vi.advanceTimersByTimeAsync(30_000);
  await failure;
});

test('refuses a layer with another content than its digest says', async () => {
  const { target, publish, push, download } = await setUp();
  // Both archives are uncompressed and their contents equally long, so they have the same size.
  // The size checks pass, and only the digest can tell them apart.
  const [good, evil] = [await archive({ a: 'good' }, false), await archive({ a: 'evil' }, false)];
  const layer = await push(good);
  await publish([layer]);
  await remote.damage(layer, evil);
  await expect(download()).rejects.toThrow(`The registry sent something else than ${layer.digest}`);
  // The digest is checked before unpacking, so not even a part of the layer is in the folder.
  expect(await readdir(target)).toEqual([]);
});

// The first two name a file outside, the next two are links that point outside. In the last one
// the link stays inside the folder, yet an entry that goes through it is refused too.
test.each([
  [{ '../stray': 'x' }],
  [{ '/stray': 'x' }],
  [{ link: '-> ../..' }],
  [{ link: '-> /etc' }],
  [{ 'inner/a': 'a', link: '-> inner', 'link/stray': 'x' }],
])('refuses a layer that leads out of the folder: %o', async files => {
  const { target, publish, push, download } = await setUp();
  await publish([await push(await archive(files))]);
  await expect(download()).rejects.toThrow(/^Unable to unpack .*(stray|link) from the image: /);
  expect(await readdir(target, { recursive: true })).not.toContain('stray');
});
