/*
 * Takes the Compose extension from its activation to its visible effects, against a fake desktop
 * API, a local release server and a test system with folders for programs. `beforeEach` makes
 * these anew, with two releases on offer. A test puts programs or failures in place, before or
 * after `start`, which activates the extension and waits until its tool is ready. It then runs
 * onboarding commands or calls the installer and the updaters, and compares context values,
 * messages, telemetry, the tool, its provider and the files on disk.
 */
import { mkdir, readdir, readFile, rm, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { commands } from '@velkor-desktop/api';
import { type FakeApi, startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import type { ReleaseServer } from '@velkor-desktop/tool-installer/testing/ReleaseServer';
import { startReleaseServer } from '@velkor-desktop/tool-installer/testing/startReleaseServer';
import { TestSystem } from '@velkor-desktop/tool-installer/testing/TestSystem';
import { beforeEach, expect, test, vi } from 'vitest';
import { activate } from './extension.ts';

/**
 * Has to equal the name that the extension builds for this computer, or the download finds no
 * program. Linux on x64 gives `docker-compose-linux-x86_64`; other processors than x64 count as
 * aarch64.
 */
const asset = `docker-compose-${process.platform}-${process.arch === 'x64' ? 'x86_64' : 'aarch64'}`;
const path = '/usr/local/bin/docker-compose';

let server: ReleaseServer;
let api: FakeApi;
let system: TestSystem;
let downloads: string;

beforeEach(async () => {
  // The extension logs what it can't find, such as a missing `velkor-compose`, which would clutter
  // the tests' output.
  for (const method of ['debug', 'error', 'log'] as const) vi.spyOn(console, method).mockReturnValue();
  server = await startReleaseServer();
  vi.stubEnv('VELKOR_DESKTOP_RELEASES_URL', server.address);
  // The tests count on both releases: 2.40.0 is the newest, and 2.39.0 is the one to pick or to go
  // back to.
  addRelease('v2.39.0');
  addRelease('v2.40.0');
  const storagePath = await createTemporaryFolder();
  // Nothing creates this folder here, so a test that wants an earlier download in it has to make
  // it first.
  downloads = join(storagePath, 'bin');
  api = startFakeApi({ storagePath, extensionId: 'velkor-desktop.compose' });
  system = await TestSystem.create();
});

/**
 * The program is a script that prints the version of its release. That lets the extension ask the
 * installed file, and lets a test recognise a release by the file's text.
 */
function addRelease(version: string): void {
  server.addProgram('docker/compose', version, asset, `#!/bin/sh\n${answer(version)}`);
}

/**
 * The JSON form that `parseVersion` reads. The `v` is part of the answer, though the tool then
 * shows `2.40.0` without it.
 */
function answer(version: string): string {
  return `echo '{"version":"${version}"}'`;
}

/** Answers the tool and its provider, once the extension has found out all about it. */
async function start() {
  activate(api.context);
  const tool = await eventually(() => {
    const [created] = api.cliTools;
    // Throwing makes `eventually` try again. A tool from elsewhere passes by its source alone, so
    // that the wait doesn't hang on an updater.
    if (!created?.updater && created?.installationSource !== 'external') throw new Error('It is not ready');
    return created;
  });
  const [provider] = api.providers;
  if (!provider) throw new Error('There is no provider');
  return { tool, provider };
}

const runStep = (name: string) => commands.executeCommand(`compose.onboarding.${name}`);
/**
 * These keys carry the extension's id in front, unlike the one that `isInstalled` reads.
 */
const noted = (key: string) => api.contextValues.get(`velkor-desktop.compose.onboarding.${key}`);
const isInstalled = () => api.contextValues.get('compose.isComposeInstalledSystemWide');
/**
 * The list grows during a test, so later checks pick a message by its index or count them.
 */
const messages = () => api.callsOf('window.showErrorMessage').map(([text]) => text);
const logger = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };

test('sets Compose up where there is none, and removes all of it again', async () => {
  const { tool, provider } = await start();
  expect([tool.version, provider.version, isInstalled()]).toEqual([undefined, undefined, false]);

  await runStep('checkDownloadedCommand');
  expect(noted('composeDownloadVersion')).toBe('v2.40.0');
  expect([noted('composeIsNotDownloaded'), noted('composeVersionCheckFailed')]).toEqual([true, false]);
  await runStep('downloadCommand');
  expect(noted('composeIsNotDownloaded')).toBe(false);
  expect(tool).toMatchObject({ version: '2.40.0', path: join(downloads, 'docker-compose') });
  // Until this step the tool's path leads to the copy in the storage folder; from here on it is
  // the system-wide one.
  await runStep('installSystemWideCommand');
  expect(tool).toMatchObject({ version: '2.40.0', path, installationSource: 'extension' });
  expect([provider.version, isInstalled()]).toEqual(['2.40.0', true]);
  // Compares the whole list, so an additional event fails the test too.
  expect(api.telemetry.map(({ event, data }) => [event, data])).toEqual([
    ['compose.onboarding.checkDownloadedCommand', { downloaded: false, version: 'v2.40.0' }],
    ['compose.onboarding.downloadCommand', { successful: true, version: 'v2.40.0' }],
    ['compose.onboarding.installSystemWideCommand', { successful: true }],
  ]);

  // Has to remove the downloaded copy as well as the installed program: the storage folder ends up
  // empty, without even its `bin`.
  await tool.installer?.doUninstall(logger);
  expect([provider.version, isInstalled()]).toEqual([undefined, false]);
  expect([await readdir(system.folder), await readdir(api.context.storagePath)]).toEqual([[], []]);
});

test('sets up the version that the user picks', async () => {
  await start();
  await runStep('checkDownloadedCommand');
  // Closing the list without a choice must leave the version from the check in place.
  api.set('window', 'showQuickPick', async () => undefined);
  await runStep('promptUserForVersion');
  expect(noted('composeDownloadVersion')).toBe('v2.40.0');

  // The newest release comes first, so index 1 is v2.39.0.
  api.set('window', 'showQuickPick', async (releases: unknown[]) => releases[1]);
  await runStep('promptUserForVersion');
  expect(noted('composeDownloadVersion')).toBe('v2.39.0');
  await runStep('downloadCommand');
  expect(await readFile(join(downloads, 'docker-compose'), 'utf-8')).toContain('v2.39.0');
});

test('says what fails in the set-up, which can then be tried again', async () => {
  const { tool } = await start();
  server.failure = { status: 403, message: 'API rate limit exceeded' };
  // The command itself doesn't reject when the server refuses; the failure shows in the context
  // values.
  await runStep('checkDownloadedCommand');
  expect([noted('composeVersionCheckFailed'), noted('composeDownloadVersion')]).toEqual([true, undefined]);
  await runStep('downloadCommand');
  expect(messages()).toEqual([
    expect.stringMatching(/^Unable to download docker-compose binary: .*API rate limit exceeded$/),
  ]);
  expect(noted('composeIsNotDownloaded')).toBe(true);
  // There is no downloaded file to install. This ends in a message and in telemetry, not in a
  // rejection.
  await runStep('installSystemWideCommand');
  expect(messages()[1]).toBe(
    `Velkor Desktop was unable to locate the docker-compose binary in the ${downloads} folder. Please reinstall docker-compose to ${downloads} and try again.`,
  );
  expect(api.telemetry.at(-1)?.data).toEqual({ successful: false });
  expect(tool.version).toBeUndefined();

  server.failure = undefined;
  // No new check goes before this, so the download has to find the version 2.40.0 by itself.
  await runStep('downloadCommand');
  system.givesRights = false;
  // Refused rights do reject the command, besides the message. The downloaded copy stays the
  // tool's program, so the step can be repeated.
  await expect(runStep('installSystemWideCommand')).rejects.toThrow('Request dismissed');
  expect(messages()[2]).toBe('Unable to install docker-compose binary: Request dismissed');
  expect(tool).toMatchObject({ version: '2.40.0', path: join(downloads, 'docker-compose') });
  expect(isInstalled()).toBe(false);
});

test('notices what was installed in a terminal, and replaces it with nothing older', async () => {
  const { tool } = await start();
  // Settles the installer on 2.40.0 before a newer program turns up, which makes the install below
  // a step backwards.
  expect(await tool.installer?.selectVersion(true)).toBe('2.40.0');
  await system.addProgram('docker-compose', answer('v2.41.0'));
  await expect(tool.installer?.doInstall(logger)).rejects.toThrow('Version 2.41.0');
  expect(tool).toMatchObject({ version: '2.41.0', path });
  expect(tool.updater?.version).toBeUndefined();
  // Nobody was asked for rights, so the refusal comes before anything is touched.
  expect(system.askedFor).toEqual([]);

  await rm(join(system.folder, 'docker-compose'));
  await runStep('checkDownloadedCommand');
  expect(api.cliTools).toMatchObject([{ version: undefined, updater: { version: '2.40.0' } }]);

  await system.addProgram('docker-compose', answer('v2.41.0'));
  // The tool must show the program that has appeared meanwhile, not the older copy just
  // downloaded.
  await runStep('downloadCommand');
  expect(api.cliTools).toMatchObject([{ version: '2.41.0', path }]);
});

test('updates nothing to an older version than there is by now', async () => {
  await system.addProgram('docker-compose', answer('v2.39.0'));
  const { tool } = await start();
  expect(tool.updater?.version).toBe('2.40.0');
  // Holds on to the updater that offers 2.40.0, since the tool may get another one once 2.41.0 is
  // noticed.
  const { updater } = tool;
  await system.addProgram('docker-compose', answer('v2.41.0'));
  // Resolves without doing anything, where `doInstall` rejects in the same situation.
  await updater?.doUpdate(logger);
  expect(tool).toMatchObject({ version: '2.41.0', path });
  expect(system.askedFor).toEqual([]);
});

test('removes nothing that has come in the place of its own copy', async () => {
  await system.addProgram('docker-compose', answer('v2.39.0'));
  const { tool } = await start();
  // Same version and same text as before, so neither can tell the two apart. What differs is that
  // the path is now a link.
  await system.addProgram('docker-compose.real', answer('v2.39.0'));
  await rm(join(system.folder, 'docker-compose'));
  await symlink('docker-compose.real', join(system.folder, 'docker-compose'));
  await expect(tool.installer?.doUninstall(logger)).rejects.toThrow('installed by other means');
  expect(system.askedFor).toEqual([]);
});

test('sets up what is installed without the network', async () => {
  await system.addProgram('docker-compose', answer('v2.39.0'));
  server.failure = { status: 503, message: 'No route' };
  await start();
  await runStep('checkDownloadedCommand');
  // A failed look-up would have left `true` here, as in the test of the failing set-up.
  // `undefined` means that the check noted nothing about one.
  expect([isInstalled(), noted('composeVersionCheckFailed')]).toEqual([true, undefined]);
});

test('installs what was downloaded earlier when the user switches the setting on', async () => {
  await mkdir(downloads);
  await system.addProgram('docker-compose', answer('v2.39.0'), downloads);
  const { tool } = await start();
  expect(tool).toMatchObject({ version: '2.39.0', path: join(downloads, 'docker-compose') });
  // The change of the setting starts the installation and gives nothing to await, hence the
  // polling below.
  api.changeSetting('compose.binary.installComposeSystemWide', true);
  await eventually(() => expect(isInstalled()).toBe(true));
  expect(tool).toMatchObject({ version: '2.39.0', path, installationSource: 'extension' });
});

test('offers the newest version, or else a choice, and keeps the program when an update fails', async () => {
  await system.addProgram('docker-compose', answer('v2.39.0'));
  const { tool, provider } = await start();
  expect(tool).toMatchObject({ version: '2.39.0', path, installationSource: 'extension' });
  expect([tool.updater?.version, provider.update?.version]).toEqual(['2.40.0', '2.40.0']);

  system.givesRights = false;
  await expect(tool.updater?.doUpdate(logger)).rejects.toThrow('Request dismissed');
  await expect(provider.update?.update(logger)).rejects.toThrow('Request dismissed');
  // Both ways to update reject, yet the user sees one message, not two.
  expect(messages()).toEqual(['Unable to update docker-compose binary: Request dismissed']);
  // The folder exists but is empty: the new version that was fetched for the failed update is gone
  // again.
  expect([tool.version, await readdir(downloads)]).toEqual(['2.39.0', []]);
  system.givesRights = true;
  await provider.update?.update(logger);
  expect([tool.version, provider.version]).toEqual(['2.40.0', '2.40.0']);
  expect([tool.updater?.version, provider.update]).toEqual([undefined, undefined]);

  // Index 0 is 2.39.0 here, because the installed 2.40.0 isn't offered.
  api.set('window', 'showQuickPick', async (releases: unknown[]) => releases[0]);
  const updater = tool.updater && 'selectVersion' in tool.updater ? tool.updater : undefined;
  expect(await updater?.selectVersion()).toBe('2.39.0');
  // Goes back to an older version, which is allowed since the user has picked it. Afterwards
  // 2.40.0 is on offer again.
  await updater?.doUpdate(logger);
  expect([tool.version, tool.updater?.version]).toEqual(['2.39.0', '2.40.0']);
  expect(await readFile(join(system.folder, 'docker-compose'), 'utf-8')).toContain('v2.39.0');

  api.set('window', 'showQuickPick', async () => undefined);
  await expect(updater?.selectVersion()).rejects.toThrow('No version selected');
  // Dismissing the choice rejects but shows no message, so the count stays at one.
  expect(messages()).toHaveLength(1);
  server.failure = { status: 403, message: 'API rate limit exceeded' };
  await expect(updater?.selectVersion()).rejects.toThrow('API rate limit exceeded');
  expect(messages()[1]).toMatch(/^Unable to update docker-compose binary: .*API rate limit exceeded$/);
});

test.each([
  ['in another folder', 'docker-compose'],
  ['behind a link in the folder for programs', 'docker-compose.real'],
])('only shows what the user has from elsewhere, %s', async (_place, file) => {
  // The first generation's answer, which is no JSON. `parseVersion` takes what stands before the
  // comma, 1.29.2.
  await system.addProgram(file, 'echo docker-compose version 1.29.2, build 5becea4c', system.otherFolder);
  const isLinked = file !== 'docker-compose';
  // The tool then shows the path of the link, not that of the program behind it.
  if (isLinked) await symlink(join(system.otherFolder, file), join(system.folder, 'docker-compose'));
  const { tool } = await start();
  expect(tool).toMatchObject({
    version: '1.29.2',
    path: isLinked ? path : join(system.otherFolder, file),
    installationSource: 'external',
  });
  expect(isInstalled()).toBe(true);
  // A program from elsewhere gets no offers, so the server isn't even asked for releases.
  expect(server.requests).toEqual([]);
});
