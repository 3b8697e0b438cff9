/*
 * Tests how a managed tool is installed, updated and removed, with a local release server, a fake
 * API and a test system that can refuse rights. `setUp` joins the real download, finder and tool
 * as an extension would, and the tests then compare the path in use with what the API was told.
 */
import { mkdir, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { provider } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { GitHubReleases } from './GitHubReleases.ts';
import { ManagedTool } from './ManagedTool.ts';
import type { ToolDescription } from './ToolDescription.ts';
import { ToolDownload } from './ToolDownload.ts';
import { ToolFinder } from './ToolFinder.ts';
import { startReleaseServer } from './testing/startReleaseServer.ts';
import { TestSystem } from './testing/TestSystem.ts';

/**
 * `timeouts` is how many requests for the list of releases fail before one succeeds: with 1, the
 * first throws and the second is answered.
 */
async function setUp(platform?: 'win32', timeouts = 0) {
  for (const method of ['debug', 'error', 'log'] as const) vi.spyOn(console, method).mockReturnValue();
  const server = await startReleaseServer();
  server.addProgram('acme/saw', 'v1.0.0', 'saw', '#!/bin/sh\necho saw 1.0.0');
  const api = startFakeApi({ platform });
  const system = await TestSystem.create();
  const releases = new GitHubReleases('acme/saw', server.address);
  const tool: ToolDescription = {
    key: 'saw',
    name: 'saw',
    displayName: 'Saw',
    description: 'Saws',
    versionArguments: ['--version'],
    parseVersion: output => output.replace('saw ', ''),
    isSystemCopyOptional: true,
    getLatestReleases: async () => {
      if (timeouts-- > 0) throw new Error('The operation was aborted due to timeout');
      return releases.grabLatestsReleasesMetadata();
    },
    findProgram: release => releases.findProgram(release, 'saw', { os: 'linux', arch: 'amd64' }),
  };
  const download = new ToolDownload(tool, await createTemporaryFolder());
  const finder = new ToolFinder(tool, download);
  const sawProvider = provider.createProvider({ id: 'saw', name: 'Saw', status: 'unknown' });
  const saw = new ManagedTool(tool, download, finder, sawProvider, async () => {});
  // Nothing is installed yet, so this also starts the search for the newest release, which it
  // doesn't wait for.
  await saw.registerCLITool(await finder.askSystem());
  return { api, system, download, finder, saw };
}

test('a tool that the extension itself needs is used from its own folder when the system is closed to it', async () => {
  const { api, system, download, finder, saw } = await setUp();
  expect(saw.path).toBeUndefined();

  system.givesRights = false;
  // The system copy is optional and none exists yet, so the refusal is only logged and the
  // download itself is used.
  expect(await saw.installLatest()).toBe(download.path);
  expect(saw.path).toBe(download.path);
  expect(api.cliTools[0]).toMatchObject({ version: '1.0.0', path: download.path });
  expect(await finder.read(download.path)).toEqual({ version: '1.0.0', path: download.path });

  system.givesRights = true;
  await saw.installLatest();
  system.givesRights = false;
  // Now a copy lies in the system. Falling back to the download would leave that one for terminals
  // to find, so the refusal is passed on and the path stays.
  await expect(saw.installLatest()).rejects.toThrow('Request dismissed');
  expect(saw.path).toBe('/usr/local/bin/saw');
});

test('looks a second time for the newest release when the first answer comes too late', async () => {
  const { api } = await setUp(undefined, 1);
  // Registration returns before the second request is answered, hence the wait for the updater.
  await vi.waitFor(() => expect(api.cliTools[0]?.updater).toMatchObject({ version: '1.0.0' }));
});

test('on Windows, who has no administrator rights can remove the tool, too', async () => {
  const home = await createTemporaryFolder();
  // The expected folder lies below the user's home, so the test gets a home of its own.
  vi.stubEnv('HOME', home);
  const folder = join(home, 'AppData', 'Local', 'Microsoft', 'WindowsApps');
  await mkdir(folder, { recursive: true });
  const { api, system, download, saw } = await setUp('win32');
  system.givesRights = false;
  expect(await saw.installLatest()).toBe(join(folder, 'saw.exe'));
  await api.cliTools[0]?.installer?.doUninstall(console);
  // Removal takes both copies: the one in the user's folder and the download.
  expect([await readdir(folder), download.getStoragePath()]).toEqual([[], undefined]);
  // Neither installing nor removing has asked for administrator rights.
  expect(system.askedFor).toEqual([]);
});
