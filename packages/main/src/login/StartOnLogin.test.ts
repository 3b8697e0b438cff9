/*
 * Checks StartOnLogin with a recording shell and a test configuration registry. The configure
 * helper runs the setup and hands back app and registry, so a test can change settings and read
 * from app.loginItem what the system was told. The table covers who gets the option at all; the
 * Windows test takes one entry through a chain of changes, each building on the last.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import type { Host } from '../host/Host.ts';
import { product } from '../product/product.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { StartOnLogin } from './StartOnLogin.ts';

/**
 * Spelled out instead of imported, so a changed key in loginSettings makes these tests fail.
 */
const START = 'preferences.login.start';
const MINIMIZE = 'preferences.login.minimize';

async function configure(host: Partial<Host>, launchItems: { path: string; enabled: boolean }[] = []) {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
  const { app } = new RecordingShell();
  // Must be set before configure, which reads them on Windows to give START its first value.
  app.launchItems = launchItems;
  const registry = await createTestConfigurationRegistry();
  const options = { app, host: createTestHost(host), product, configurationRegistry: registry };
  await new StartOnLogin(options).configure();
  // The settings are registered only once shouldEnable has agreed, so the key's presence tells
  // whether the option is offered.
  const isOffered = START in registry.getConfigurationProperties();
  return { app, registry, isOffered };
}

// An empty loginItem means that nothing reached setLoginItemSettings. Being offered and being
// switched on are separate.
test.each<Partial<Host> & { isOffered: boolean; loginItem: object }>([
  { platform: 'linux', executable: '/usr/bin/velkor', isOffered: false, loginItem: {} },
  {
    platform: 'darwin',
    executable: '/Applications/Velkor',
    isOffered: true,
    loginItem: { openAtLogin: true },
  },
  { platform: 'darwin', executable: '/Volumes/Velkor/Velkor', isOffered: false, loginItem: {} },
  {
    platform: 'darwin',
    homeFolder: '/Volumes/me',
    executable: '/Volumes/me/Applications/Velkor',
    isOffered: true,
    loginItem: {},
  },
  { platform: 'win32', executable: '/nonexistent/tmp/velkor.exe', isOffered: false, loginItem: {} },
  // Windows has no entry yet, and the system's choice counts.
  { platform: 'win32', executable: '/programs/velkor.exe', isOffered: true, loginItem: {} },
])('on $platform, $executable is offered: $isOffered', async ({ isOffered, loginItem, ...host }) => {
  const configured = await configure(host);
  expect(configured.isOffered).toBe(isOffered);
  expect(configured.app.loginItem).toEqual(loginItem);
});

test('on Windows the entry follows the settings, and names the file that stays', async () => {
  const folder = await createTemporaryFolder();
  // APPDATA is the sibling folder Roaming, so its dirname leads back to this path. Without the
  // file, the entry would name /programs/velkor.exe.
  const installed = join(folder, 'local/Programs/velkor-desktop/Velkor Desktop.exe');
  await mkdir(dirname(installed), { recursive: true });
  await writeFile(installed, '');
  const { app, registry } = await configure(
    { platform: 'win32', executable: '/programs/velkor.exe', env: { APPDATA: join(folder, 'Roaming') } },
    [{ path: installed.toUpperCase(), enabled: false }],
  );
  // The switched-off launch item beats the default of true. Its upper-case path still matches, as
  // both paths are lowered first.
  expect(registry.getConfiguration().get(START)).toBe(false);
  // START is off, so this change writes no entry.
  await registry.updateConfigurationValue(MINIMIZE, true);
  expect(app.loginItem).toEqual({});

  await registry.updateConfigurationValue(START, true);
  const entry = { openAtLogin: true, path: `"${installed}"`, args: ['/opt/test', '--minimized'] };
  // Switching START on forces enabled to true, although the launch item still says false.
  expect(app.loginItem).toEqual({ ...entry, enabled: true });
  await registry.updateConfigurationValue(MINIMIZE, false);
  // A change of MINIMIZE does not force, so the launch item's false counts again.
  expect(app.loginItem).toEqual({ ...entry, args: ['/opt/test'], enabled: false });
  await registry.updateConfigurationValue(START, false);
  expect(app.loginItem).toEqual({ openAtLogin: false });
});
