/*
 * Calls `applicationPreferences` directly for four platforms and examines the nodes it returns,
 * with no registry in between. The host is made for each row, so the results don't depend on the
 * system that runs the tests.
 */
import { expect, test } from 'vitest';
import { product } from '../product/product.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { applicationPreferences } from './applicationPreferences.ts';

test.each<{ platform: NodeJS.Platform; exitOnClose: boolean; trayIconColor: boolean }>([
  { platform: 'linux', exitOnClose: true, trayIconColor: true },
  { platform: 'freebsd', exitOnClose: true, trayIconColor: true },
  { platform: 'win32', exitOnClose: false, trayIconColor: true },
  { platform: 'darwin', exitOnClose: false, trayIconColor: false },
])('closing and the tray icon are as is usual on $platform', ({ platform, exitOnClose, trayIconColor }) => {
  const nodes = applicationPreferences(createTestHost({ platform }), product);
  // Flattens the nodes into one map from a setting's full key to its declaration; a node without
  // properties adds nothing.
  const properties = new Map(nodes.flatMap(node => Object.entries(node.properties ?? {})));
  expect(properties.get('preferences.ExitOnClose')?.default).toBe(exitOnClose);
  expect(properties.has('preferences.TrayIconColor')).toBe(trayIconColor);
});
