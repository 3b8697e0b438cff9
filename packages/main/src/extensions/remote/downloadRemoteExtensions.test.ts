/*
 * Runs the whole download against a local registry that wants a login for the private repository.
 * The first test goes through a sequence in which each step builds on the folder that the one
 * before left: a failure without login, half a login, a changed image, and a run with nothing to
 * do. The table at the end covers arguments and product contents that are refused.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { TokenRegistry } from '@velkor-desktop/testing/TokenRegistry';
import { create, WriteEntry } from 'tar';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { MediaType } from '../../imageRegistry/Manifest.ts';
import { downloadRemoteExtensions } from './downloadRemoteExtensions.ts';

const registry = await TokenRegistry.start();
afterAll(() => registry.dispose());

beforeEach(() => {
  for (const method of ['log', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  // Vitest runs the returned function after each test, so console spies and environment variables
  // don't reach the next one.
  return () => {
    vi.restoreAllMocks();
    vi.unstubAllEnvs();
  };
});

async function publish(repository: string, version: string): Promise<string> {
  const entry = new WriteEntry({ path: 'extension/package.json' }, version);
  const archive = await new Response(create({ gzip: true }, [entry])).bytes();
  const layer = { mediaType: MediaType.ociLayerGzip, ...(await registry.push(repository, archive)) };
  // The config holds the version, so each version has a config digest of its own, which is what
  // the download compares.
  const document = Buffer.from(JSON.stringify({ version }));
  const config = { mediaType: MediaType.ociConfig, ...(await registry.push(repository, document)) };
  await registry.pushManifest(repository, 'latest', {
    mediaType: MediaType.ociManifest,
    config,
    layers: [layer],
  });
  return `${registry.location}/${repository}`;
}

test('fetches what has changed, with the login from the environment, and keeps what was there on a failure', async () => {
  const output = await createTemporaryFolder();
  const remote = [
    { name: 'open', oci: await publish('open', '1') },
    { name: 'closed', oci: await publish('private/closed', '1') },
  ];
  const download = () => downloadRemoteExtensions(['--output', output], { extensions: { remote } });
  const read = (name: string) => readFile(join(output, name, 'package.json'), 'utf-8');
  await expect(download()).rejects.toThrow('Unable to get access');
  // The failure of one extension doesn't keep the other from being installed, and no working
  // folder stays behind.
  expect(await readdir(output)).toEqual(['open']);

  // Builds the name as the lookup does, digits included: `localhost:5000` would become
  // `LOCALHOST_____`, with five underscores for the colon and the port.
  const server = registry.location.replace(/[^a-z]/g, '_').toUpperCase();
  vi.stubEnv(`AUTH_${server}_USER`, 'reader');
  await expect(download()).rejects.toThrow('both need to be defined');
  // The user comes from the registry's own variable and the secret from the general one; the
  // lookup settles each half separately.
  vi.stubEnv('REMOTE_EXTENSIONS_AUTH_SECRET', 'secret');
  // The tag stays `latest` while the digest changes, so the folder installed from version 1 has to
  // be replaced.
  await publish('open', '2');
  await download();
  expect([await read('open'), await read('closed')]).toEqual(['2', '1']);

  vi.mocked(console.log).mockClear();
  await download();
  // Both downloads run at once, so the pattern accepts either name on either line.
  expect(vi.mocked(console.log).mock.calls.map(([line]) => line)).toEqual([
    expect.stringMatching(/^cache hit for (open|closed) sha256:\w{11}$/),
    expect.stringMatching(/^cache hit for (open|closed) sha256:\w{11}$/),
  ]);
});

test.each([
  [[], {}, 'missing output argument'],
  [['--output', 'here'], {}, 'the output should be an absolute directory'],
  [['--output', '/o', '--oci', 'a'], {}, 'when specifying --oci or --name, both should be provided'],
  [['--output', '/o', '--oci', 'a', '--oci', 'b', '--name', 'a'], {}, 'only one is allowed'],
  [['--output', '/o'], 'text', 'malformed product.json: content is not object'],
  [['--output', '/o'], { extensions: {} }, 'object extensions do not have a valid remote array'],
  [
    ['--output', '/o'],
    { extensions: { remote: [{ name: 'a' }] } },
    'extension at index 0 must have oci property as a valid string',
  ],
])('%o with %o: %s', async (args, product, message) => {
  // Arguments and product are read before the output folder is created, so `/o` is never made.
  await expect(downloadRemoteExtensions(args, product)).rejects.toThrow(message);
});
