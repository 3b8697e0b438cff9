/*
 * Runs downloadBinaries against a local release server and checks which files end up in the folder
 * and which requests were made. setUp fills the server with a release for each shipped version and
 * returns helpers that share this server and one folder, so a second download in a test meets the
 * files of the first. Versions and file names come from the shipped velkor.json, and a change
 * there can change what is expected here.
 */
import { createHash } from 'node:crypto';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startReleaseServer } from '@velkor-desktop/tool-installer/testing/startReleaseServer';
import { expect, onTestFinished, test, vi } from 'vitest';
import manifest from '../../package.json';
import shipped from '../installer/velkor.json';
import { downloadBinaries } from './downloadBinaries.ts';

const WINDOWS = ['velkor-installer-windows-amd64.msi', 'velkor-installer-windows-arm64.msi'];
const MAC = ['velkor-installer-macos-amd64.pkg', 'velkor-installer-macos-arm64.pkg'];

const hash = (content: string) => createHash('sha256').update(content).digest('hex');

async function setUp() {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  const progress = vi.spyOn(process.stdout, 'write').mockReturnValue(true);
  const server = await startReleaseServer();
  onTestFinished(() => {
    vi.restoreAllMocks();
    vi.unstubAllEnvs();
  });
  for (const { tagVersion: tag } of Object.values(shipped.versions)) {
    // The content of an asset is its own name and tag, such as `velkor-installer-macos-arm64.pkg
    // v6.2.0`, so the text shows which asset of which release was fetched.
    const assets = Object.fromEntries([...WINDOWS, ...MAC].map(name => [name, `${name} ${tag}`]));
    // With the Windows line ending, a reader of the list has to trim each line before it compares
    // the name.
    const shasums = Object.entries(assets).map(([name, content]) => `${hash(content)}  ${name}\r\n`);
    server.releases.push({ repository: 'me/engine', tag, assets: { ...assets, shasums: shasums.join('') } });
  }
  const addImage = (tag: string, disks: [diskType: string, architecture: string][]) => {
    const manifests = disks.map(([disktype, architecture]) => {
      const content = `${tag} ${disktype} ${architecture}`;
      // The digests are computed from what is served, so the chain from tag to manifest to blob
      // holds under a checksum check.
      const layer = `sha256:${hash(content)}`;
      const manifest = JSON.stringify({ layers: [{ digest: layer }] });
      const digest = `sha256:${hash(manifest)}`;
      server.files.set(`/v2/os/blobs/${layer}`, content);
      server.files.set(`/v2/os/manifests/${digest}`, manifest);
      return { digest, annotations: { disktype }, platform: { os: 'linux', architecture } };
    });
    // An entry without a disk type comes first, so a lookup that took the first entry, or matched
    // the processor alone, would go wrong.
    const containerImage = { digest: 'sha256:0', platform: { os: 'linux', architecture: 'x86_64' } };
    server.files.set(
      `/v2/os/manifests/${tag}`,
      JSON.stringify({ manifests: [containerImage, ...manifests] }),
    );
  };
  const folder = join(await createTemporaryFolder(), 'assets');
  const download = (system: string, airgapSupport = false) => {
    const sources = {
      engineRepository: 'https://github.com/me/engine',
      machineImages: `${server.address}/v2/os`,
    };
    // The server passes for GitHub itself, so the address that downloadBinaries compares is the
    // same and the token goes along, until a test names another server in the environment.
    const options = { system, folder, githubToken: 'secret', gitHub: server.address, airgapSupport };
    return downloadBinaries(shipped, sources, options);
  };
  const read = async () => {
    const names = (await readdir(folder)).sort();
    const texts = names.map(async name => [name, await readFile(join(folder, name), 'utf-8')]);
    return Object.fromEntries(await Promise.all(texts));
  };
  return { server, progress, addImage, folder, download, read };
}

test('fetches the installers for each processor, and only what is missing or damaged', async () => {
  const { server, progress, folder, download, read } = await setUp();
  // No installer is listed for Linux, yet the folder must exist afterwards, or reading it would
  // fail.
  await download('linux');
  expect(await read()).toEqual({});
  await download('darwin');
  // The name in the folder differs from that in the release: `arm64` there is `aarch64` here, and
  // each processor has its own version.
  const installers = {
    'velkor-installer-macos-aarch64-v6.2.0.pkg': `${MAC[1]} v6.2.0`,
    'velkor-installer-macos-amd64-v5.8.10.pkg': `${MAC[0]} v5.8.10`,
  };
  expect(await read()).toEqual(installers);
  expect(server.requests[0]?.authorization).toBe('Bearer secret');
  expect(progress).toHaveBeenCalledWith(expect.stringMatching(/\[\.{20}\] 100%$/));

  await writeFile(join(folder, 'velkor-installer-macos-amd64-v5.8.10.pkg'), 'damaged');
  server.requests.length = 0;
  await download('darwin');
  expect(await read()).toEqual(installers);
  const contents = server.requests.filter(({ path }) => path.includes('/assets/'));
  // Each from two servers: both lists of checksums, and one installer.
  expect(contents).toHaveLength(6);
});

test('gives GitHub’s token to no server that stands in for it', async () => {
  const { server, download, read } = await setUp();
  const standIn = await startReleaseServer();
  standIn.releases.push(...server.releases);
  vi.stubEnv('VELKOR_DESKTOP_RELEASES_URL', standIn.address);
  await download('win32');
  expect(Object.keys(await read())).toEqual(WINDOWS);
  expect(standIn.requests.filter(({ authorization }) => authorization)).toEqual([]);
  expect(server.requests).toEqual([]);
});

test('asks nobody while the build has no address of the engine', async () => {
  const { server, folder } = await setUp();
  vi.stubEnv('VELKOR_DESKTOP_RELEASES_URL', server.address);
  // `gitHub` is left out, so its default applies; the variable above would lead a request to the
  // local server, where it would be seen.
  const options = { system: 'darwin', folder, airgapSupport: false };
  await expect(downloadBinaries(shipped, manifest.product, options)).rejects.toThrow('is a placeholder');
  expect(server.requests).toEqual([]);
});

test('keeps nothing whose checksum is wrong', async () => {
  const { server, download, read } = await setUp();
  const assets = server.releases.find(({ tag }) => tag === 'v6.2.0')?.assets;
  // The list of checksums was made in setUp and still has the sum of the old content.
  Object.assign(assets ?? {}, { [WINDOWS[1] ?? '']: 'something else' });
  await expect(download('win32')).rejects.toThrow('velkor-installer-windows-arm64.msi is damaged');
  // The amd64 installer came first and stays: the failure of the second doesn't undo it.
  expect(Object.keys(await read())).toEqual([WINDOWS[0]]);
});

test('fetches the machines’ disks for computers without a network', async () => {
  const { addImage, download, read } = await setUp();
  // The tags have only the major and minor version: the engine v5.8.10 needs the disk 5.8.
  addImage('5.8', [['applehv', 'x86_64']]);
  addImage('6.2', [
    ['hyperv', 'x86_64'],
    ['wsl', 'x86_64'],
    ['applehv', 'aarch64'],
  ]);
  await download('darwin', true);
  expect(await read()).toMatchObject({
    'velkor-image-arm64.zst': '6.2 applehv aarch64',
    'velkor-image-x64.zst': '5.8 applehv x86_64',
  });
  // The only wsl disk above is for x86_64, so the arm64 processor has none.
  await expect(download('win32', true)).rejects.toThrow('Cannot find arm64 manifest of the wsl disk 6.2');
});
