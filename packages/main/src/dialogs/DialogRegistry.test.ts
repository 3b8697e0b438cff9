/*
 * Checks what the file dialogs ask of the system and how the answers come back, using a shell that
 * records calls and gives prepared answers. `openRegistry` supplies a registry whose main window
 * is already there. The last test covers the two ways to lack a window: it never came, or it has
 * been destroyed.
 */
import { Uri } from '@velkor-desktop/core-api/uri';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { DialogRegistry } from './DialogRegistry.ts';

let shell: RecordingShell;

beforeEach(() => {
  shell = new RecordingShell();
});

/**
 * The platform is a parameter because the open dialog gets an extra property on macOS.
 */
async function openRegistry(platform: NodeJS.Platform = 'linux') {
  const window = shell.windows.create({});
  const registry = new DialogRegistry(
    { promise: Promise.resolve(window) },
    shell,
    createTestHost({ platform }),
  );
  registry.init();
  // `init` takes the window in a promise callback; this lets it run, as a dialog asked for earlier
  // would be rejected.
  await Promise.resolve();
  return { registry, window };
}

test('asks the system for what the caller wants', async () => {
  const { registry, window } = await openRegistry('darwin');
  const filters = [{ name: 'Archives', extensions: ['tar'] }];
  await registry.openDialog({ title: 'Load', openLabel: 'Take', filters, defaultUri: Uri.file('/images') });
  expect(shell.callsOf('dialogs.showOpenDialog')).toEqual([
    [
      window,
      {
        title: 'Load',
        message: 'Load',
        buttonLabel: 'Take',
        filters,
        defaultPath: '/images',
        properties: ['openFile', 'noResolveAliases'],
      },
    ],
  ]);

  // An address that isn't a file can't serve as a default path, so none is expected here.
  // `toEqual` overlooks the fields that are undefined, such as the title.
  await registry.saveDialog({ saveLabel: 'Keep', defaultUri: Uri.parse('https://example.com/images') });
  expect(shell.callsOf('dialogs.showSaveDialog')).toEqual([
    [window, { buttonLabel: 'Keep', properties: ['showOverwriteConfirmation'] }],
  ]);
});

test('answers what the user chose, or nothing', async () => {
  const { registry } = await openRegistry();
  // No answer has been prepared yet, and both dialogs must then give undefined.
  expect(await registry.openDialog()).toBeUndefined();
  expect(await registry.saveDialog()).toBeUndefined();
  shell.dialogs.openAnswer = { canceled: false, filePaths: ['/a', '/b'] };
  shell.dialogs.saveAnswer = { canceled: false, filePath: '/c d' };
  expect(await registry.openDialog()).toEqual(['/a', '/b']);
  // The path with a space must come back as a file `Uri`, not as plain text.
  expect(await registry.saveDialog()).toEqual(Uri.file('/c d'));
});

test('fails without the main window', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const failure = new Error('no display');
  const registry = new DialogRegistry({ promise: Promise.reject(failure) }, shell, createTestHost());
  registry.init();
  // The failed window promise is only logged by `init`; the caller learns of it here, with a
  // message of its own.
  await expect(registry.openDialog()).rejects.toThrow('Browser window is not available');
  expect(log.mock.calls).toEqual([['Error getting main window', failure]]);
  log.mockRestore();

  const { registry: late, window } = await openRegistry();
  // The registry still holds this window, so having one isn't enough: it must also be alive. The
  // response id makes no difference, and the call is rejected all the same.
  window.destroy();
  await expect(late.saveDialog({}, '1')).rejects.toThrow('Browser window is not available');
});
