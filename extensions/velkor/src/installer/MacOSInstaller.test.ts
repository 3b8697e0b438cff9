/*
 * Tests the macOS installer without touching the system: a fake API records progress,
 * notifications and error messages, and a replaced exec plays both the package opener and the
 * engine. The last test checks which engine version and package name belong to a platform and
 * architecture.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { process } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { failWith } from '../testing/scriptEngine.ts';
import { getBundledFileName, getBundledVelkorVersion } from './bundledVelkor.ts';
import { MacOSInstaller } from './MacOSInstaller.ts';

/**
 * Only computes the package's path. Each test writes the file itself when the package should be
 * there.
 */
async function setUp(open: () => void, version: string) {
  const folder = await createTemporaryFolder();
  const api = startFakeApi({ platform: 'darwin' });
  const path = join(folder, getBundledFileName('darwin'));
  process.exec = async (command, args) => {
    // Any command but the opener is answered as if the engine had been asked for its version.
    if (command !== 'open') return { command, stdout: `velkor version ${version}`, stderr: '' };
    expect(args).toEqual([path, '-W']);
    open();
    return { command, stdout: '', stderr: '' };
  };
  const increments = () => api.progress.map(({ increment }) => increment);
  return { api, path, increments, installer: new MacOSInstaller(folder) };
}

// The opener succeeds in both cases, so the version found afterwards decides: 4.0.0 gives false
// and no notification, though the progress still runs through 5, 80 and -1.
test.each([
  ['6.2.0', true],
  ['4.0.0', false],
])('opens the package, and finds version %s afterwards', async (version, isInstalled) => {
  const { api, path, increments, installer } = await setUp(() => {}, version);
  await writeFile(path, '');
  expect(await installer.update()).toBe(isInstalled);
  expect(increments()).toEqual([5, 80, -1]);
  const titles = api.notifications.map(({ title }) => title);
  expect(titles).toEqual(isInstalled ? ['Velkor is successfully installed.'] : []);
});

test('says why it can’t install the engine', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => void vi.restoreAllMocks());
  const { api, path, increments, installer } = await setUp(() => {
    throw failWith('no rights');
  }, '');
  expect(await installer.install()).toBe(false);
  // An empty file is enough to get past the missing package, so the second attempt reaches the
  // opener and fails there.
  await writeFile(path, '');
  expect(await installer.install()).toBe(false);
  // Both attempts end before the step of 80, yet each still closes its progress with -1.
  expect(increments()).toEqual([5, -1, 5, -1]);
  expect(api.callsOf('window.showErrorMessage')).toEqual([
    [expect.stringContaining(`Can't find Velkor package! Path: ${path}`), 'OK'],
    [expect.stringContaining('no rights'), 'OK'],
  ]);
});

// The version depends on the architecture too: 5.8.10 for x64 on macOS, but 6.2.0 in the arm64
// package name. Unknown platforms and architectures throw.
test('knows which engine comes with the application', () => {
  expect(getBundledVelkorVersion('darwin', 'x64')).toBe('5.8.10');
  expect(getBundledVelkorVersion('win32', 'arm64')).toBe('6.2.0');
  expect(getBundledFileName('darwin', 'arm64')).toBe('velkor-installer-macos-aarch64-v6.2.0.pkg');
  expect(() => getBundledVelkorVersion('freebsd', 'x64')).toThrow('No bundled velkor for platform freebsd');
  expect(() => getBundledVelkorVersion('darwin', 'mips')).toThrow('No bundled velkor for darwin/mips');
});
