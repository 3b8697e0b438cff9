/*
 * Registers the shared preferences in a test registry, once for each of four platforms, and looks
 * at the properties that result. The platform comes from the test host, so every row can run on
 * whichever system the tests use.
 */
import { expect, test } from 'vitest';
import { product } from '../product/product.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { SharedPreferences } from './SharedPreferences.ts';

test.each<{ platform: NodeJS.Platform; exitOnClose: boolean; trayIconColor: boolean }>([
  { platform: 'linux', exitOnClose: true, trayIconColor: true },
  { platform: 'freebsd', exitOnClose: true, trayIconColor: true },
  { platform: 'win32', exitOnClose: false, trayIconColor: true },
  { platform: 'darwin', exitOnClose: false, trayIconColor: false },
])(
  'closing and the tray icon are as is usual on $platform',
  async ({ platform, exitOnClose, trayIconColor }) => {
    const registry = await createTestConfigurationRegistry();
    new SharedPreferences(registry, createTestHost({ platform }), product).init();
    const properties = registry.getConfigurationProperties();
    expect(properties['preferences.ExitOnClose']?.default).toBe(exitOnClose);
    // Looks for the key itself, since on macOS the setting is left out altogether and not merely
    // given another default.
    expect('preferences.TrayIconColor' in properties).toBe(trayIconColor);
  },
);
