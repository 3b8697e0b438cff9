/*
 * Checks where the application's folders lie for a given platform, environment and state of the
 * home folder. Each case describes a machine, lets the selector choose between the XDG and the
 * legacy layout, and compares the resulting paths. The choice depends on what exists on disk, so
 * each test works in a temporary home of its own.
 */
import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, describe, expect, test } from 'vitest';
import type { Host } from '../host/Host.ts';
import { product } from '../product/product.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import type { Directories } from './Directories.ts';
import { DirectoriesSelector } from './DirectoriesSelector.ts';
import { LegacyDirectories } from './LegacyDirectories.ts';
import { XdgDirectories } from './XdgDirectories.ts';

let home: string;

beforeEach(async () => {
  home = await createTemporaryFolder();
});

/**
 * The values given here override the temporary home and the test host's defaults, under which the
 * machine counts as Linux.
 */
function selectDirectories(machine: Partial<Host>): Directories {
  const host = createTestHost({ homeFolder: home, ...machine });
  return new DirectoriesSelector(host).shouldUseXDGDirectories()
    ? new XdgDirectories(host, product)
    : new LegacyDirectories(host, product);
}

describe('the folders', () => {
  test('of a new installation on Linux are the XDG ones', () => {
    // Empty variables count as unset: neither moves a folder nor turns the XDG layout off.
    const directories = selectDirectories({ env: { VELKOR_DESKTOP_HOME_DIR: '', XDG_CONFIG_HOME: '' } });
    expect(directories.getConfigurationDirectory()).toBe(join(home, '.config/containers/velkor-desktop'));
    expect(directories.getPluginsDirectory()).toBe(
      join(home, '.local/share/containers/velkor-desktop/plugins'),
    );

    // Configuration and data follow separate variables, and `containers/velkor-desktop` is added
    // to each.
    const moved = selectDirectories({ env: { XDG_CONFIG_HOME: '/etc/me', XDG_DATA_HOME: '/srv/me' } });
    expect(moved.getConfigurationDirectory()).toBe('/etc/me/containers/velkor-desktop');
    expect(moved.getDataDirectory()).toBe('/srv/me/containers/velkor-desktop');
  });

  test('of an old installation on Linux stay where they are', async () => {
    const configuration = join(home, '.local/share/containers/velkor-desktop/configuration');
    // The folder's mere existence decides, so it can stay empty. It must be there before the
    // selector is asked.
    await mkdir(configuration, { recursive: true });
    expect(selectDirectories({}).getConfigurationDirectory()).toBe(configuration);
  });

  // On Linux this also shows that the variable outweighs the XDG layout, as the configuration then
  // lies under the given root.
  test.each(['linux', 'darwin', 'win32', 'freebsd'] as const)('on %s can be put elsewhere', platform => {
    const root = join(home, 'else', 'where');
    const directories = selectDirectories({ platform, env: { VELKOR_DESKTOP_HOME_DIR: root } });
    // Neither `else` nor `where` existed before, so setting up the directories has created the
    // whole path.
    expect(existsSync(root)).toBe(true);
    expect(directories.getConfigurationDirectory()).toBe(join(root, 'configuration'));
  });

  test.each(['darwin', 'win32', 'freebsd'] as const)('on %s lie together', platform => {
    // The XDG variable has no effect outside Linux, even when it is set.
    const directories = selectDirectories({ platform, env: { XDG_CONFIG_HOME: '/ignored' } });
    const root = join(home, '.local/share/containers/velkor-desktop');
    expect(directories.getConfigurationDirectory()).toBe(join(root, 'configuration'));
    expect(directories.getDataDirectory()).toBe(root);
  });
});

describe('the administrator’s folder', () => {
  // In a Flatpak the system's folder is expected under `/run/host`. The `$&` in the last case has
  // a special meaning in the replacement text of String.replace, so the case makes sure that the
  // variable's value is put in literally.
  test.each<{ platform: NodeJS.Platform; env?: NodeJS.ProcessEnv; expected: string }>([
    { platform: 'linux', expected: '/usr/share/velkor-desktop' },
    { platform: 'linux', env: { FLATPAK_ID: 'id' }, expected: '/run/host/usr/share/velkor-desktop' },
    { platform: 'freebsd', expected: '/usr/share/velkor-desktop' },
    { platform: 'darwin', expected: '/Library/Application Support/io.velkor-desktop' },
    { platform: 'win32', expected: 'C:\\ProgramData\\Velkor Desktop' },
    { platform: 'win32', env: { PROGRAMDATA: 'D:\\$&' }, expected: 'D:\\$&\\Velkor Desktop' },
  ])('on $platform with $env is $expected', ({ expected, ...machine }) => {
    expect(selectDirectories(machine).getManagedDefaultsDirectory()).toBe(expected);
  });

  test('of managed preferences exists on macOS only', () => {
    const onMac = selectDirectories({ platform: 'darwin' });
    expect(onMac.getManagedPreferencesDir()).toBe('/Library/Managed Preferences');
    // A user's name adds one more level to the machine-wide folder.
    expect(onMac.getManagedPreferencesDir('ada')).toBe('/Library/Managed Preferences/ada');
    // On Linux even a given name leads to no folder.
    expect(selectDirectories({}).getManagedPreferencesDir('ada')).toBeUndefined();
  });
});
