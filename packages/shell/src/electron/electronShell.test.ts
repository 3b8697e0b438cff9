/*
 * Builds the shell on a fake Electron and checks two things that Electron would otherwise do under
 * its own name: the Start menu entries and the Dock icon.
 */
import { tmpdir } from 'node:os';
import { expect, test, vi } from 'vitest';
import { app, startMenu } from '../testing/electron/electron.ts';
import { electronShell } from './electronShell.ts';

vi.mock('electron', () => import('../testing/electron/electron.ts'));
// An empty default is enough, as electronShell reads `autoUpdater` only when its `updater` is
// asked for.
vi.mock('electron-updater', () => ({ default: {} }));

test('the entries of the Start menu of Windows open the application, also after a notification', () => {
  const shell = electronShell(tmpdir());
  shell.app.setAppUserModelId('app.id');
  shell.createStartMenuEntry?.('app.id');
  shell.createNotification({ title: 'Done' });
  const application = expect.objectContaining({ target: process.execPath, args: '"/opt/test"' });
  expect(startMenu).toEqual({ [`${shell.app.name}.lnk`]: application, 'Electron.lnk': application });
});

test('the Dock of a Mac shows the product’s icon, also when it shows it again', async () => {
  electronShell(tmpdir());
  app.becomeReady();
  const isOwn = () => expect(app.dockIcon).toMatch(/logo\.png$/);
  await vi.waitFor(isOwn);
  // The shell's replacement of `show` sets the icon before it resolves, so the check after it
  // needs no waiting.
  await app.dock.show();
  isOwn();
});
