/*
 * Checks the imports between the folders beside this test against one fixed order. As an example,
 * feedback may import from extensions, links, product, host and ipc, which stand before it, but
 * none of these may import from feedback.
 */
import { expectOrderOfFolders } from '@velkor-desktop/testing/expectOrderOfFolders';
import { test } from 'vitest';

test('a folder imports only from those that stand before it', () => {
  // From what all can use up to the application.
  expectOrderOfFolders(import.meta.dirname, [
    'async errors crypto files product host ipc directories ports certificates proxy exec terminals',
    'window dialogs context icons commands onboarding navigation statusbar tasks notifications',
    'configuration safeStorage telemetry features preferences theme login views welcome help documentation',
    'menus links system updates troubleshooting authentication cliTools webviews listOrganizer',
    'imageRegistry engines containerfiles imageCheckers imageFiles kubernetes providers dockerCompatibility tray',
    'extensions dashboard feedback',
    'startup application testing',
  ]);
});
