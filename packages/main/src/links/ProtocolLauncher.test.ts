/*
 * Checks which message a link of the application's protocol sends to the page, and that a link
 * arriving before the window exists isn't lost.
 */
import { FakeWindow } from '@velkor-desktop/shell/testing/FakeWindow';
import type { Window } from '@velkor-desktop/shell/Window';
import { expect, test, vi } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { ProtocolLauncher } from './ProtocolLauncher.ts';

const INSTALL = 'velkor-desktop-protocol:install-extension';
const EXPERIMENTAL = 'velkor-desktop-protocol:open-experimental-features';

// An empty id is still sent, anything that begins with `experimental` counts, and the protocol
// must stand at the very start, so the web address that merely contains such a link sends nothing.
test.each([
  ['velkor-desktop:extension/acme.tool', [[INSTALL, 'acme.tool']]],
  ['velkor-desktop://extension/acme.tool', [[INSTALL, 'acme.tool']]],
  ['velkor-desktop:extension/', [[INSTALL, '']]],
  ['velkor-desktop://preferences/experimental', [[EXPERIMENTAL]]],
  ['velkor-desktop:experimentalfoo', [[EXPERIMENTAL]]],
  ['velkor-desktop:settings', []],
  ['https://example.com/?velkor-desktop:extension/acme.tool', []],
])('%s is told to the page once it is there', async (link, sent) => {
  vi.spyOn(console, 'log').mockReturnValue();
  // The promise is still pending when the link is handled, so the message has to wait for
  // `resolve` below.
  const mainWindow = Promise.withResolvers<Window>();
  const launcher = new ProtocolLauncher('velkor-desktop', createTestHost(), mainWindow.promise);
  const handled = launcher.handleOpenUrl(link);
  const window = new FakeWindow({});
  mainWindow.resolve(window);
  await handled;
  expect(window.webContents.sent).toEqual(sent);
});
