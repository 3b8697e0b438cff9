/*
 * Runs the handler of troubleshooting logs against a temporary home folder and reads the archive
 * it wrote back from disk. `createHandler` fixes the platform, the clock and the answer of the
 * save dialog, so names and contents can be compared exactly. The tests cover the console alone,
 * the system logs of macOS and Windows, and a cancelled dialog.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ConsoleLogEntry } from '@velkor-desktop/core-api/console-log-entry';
import type { SaveDialogOptions } from '@velkor-desktop/core-api/file-dialog';
import { Uri } from '@velkor-desktop/core-api/uri';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { strFromU8, unzipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { product } from '../product/product.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { TroubleshootingHandler } from './TroubleshootingHandler.ts';

const consoleLogs: ConsoleLogEntry[] = [
  { logType: 'log', date: new Date(), message: 'started' },
  { logType: 'error', date: new Date(), message: 'kein Gerät' },
];

async function createHandler(platform: NodeJS.Platform, isCancelled = false) {
  const folder = await createTemporaryFolder();
  // Months count from zero, so this is the second of January, which gives `20250102030405` in the
  // file names.
  const host = createTestHost({ platform, homeFolder: folder, now: () => new Date(2025, 0, 2, 3, 4, 5) });
  const path = join(folder, 'logs.zip');
  const saveDialog = vi.fn(async (_options?: SaveDialogOptions) =>
    isCancelled ? undefined : Uri.file(path),
  );
  const registry = await createTestConfigurationRegistry({ folder: join(folder, 'settings') });
  const handler = new TroubleshootingHandler({ saveDialog }, registry, host, product);
  const savedFiles = async () =>
    Object.entries(unzipSync(await readFile(path))).map(([name, content]) => [name, strFromU8(content)]);
  return { handler, folder, saveDialog, savedFiles };
}

/**
 * The umlaut shows that the text goes through the archive as UTF-8. Dates of the entries are not
 * part of the lines.
 */
const consoleFile = ['console-20250102030405.txt', 'log : started\nerror : kein Gerät'];

test('saves the console where the user wants it', async () => {
  const { handler, saveDialog, savedFiles } = await createHandler('linux');
  expect(await handler.saveLogs(consoleLogs)).toEqual(['console-20250102030405.txt']);
  expect(await savedFiles()).toEqual([consoleFile]);
  expect(saveDialog).toHaveBeenCalledWith({
    title: 'Save Logs as .zip',
    defaultUri: Uri.file('velkor-desktop-20250102030405.zip'),
  });
});

test('adds the logs of the system, as far as they can be read', async () => {
  const mac = await createHandler('darwin');
  const macLogs = join(mac.folder, 'Library/Logs/Velkor Desktop');
  // A folder in place of the file makes reading fail with an error other than a missing file,
  // which has to be reported. The other log must still be saved.
  await mkdir(join(macLogs, 'launchd-stderr.log'), { recursive: true });
  await writeFile(join(macLogs, 'launchd-stdout.log'), 'out');
  const reported = vi.spyOn(console, 'error').mockReturnValue();
  await mac.handler.saveLogs(consoleLogs);
  expect(reported).toHaveBeenCalledExactlyOnceWith('Error reading launchd-stderr.log: ', expect.any(Error));
  // Taken back at once, so that the Windows part below runs with the real console.
  reported.mockRestore();
  expect(await mac.savedFiles()).toEqual([['system-launchd-stdout-20250102030405.log', 'out'], consoleFile]);

  const windows = await createHandler('win32');
  const windowsLogs = join(windows.folder, 'AppData/Roaming/Velkor Desktop/logs');
  await mkdir(windowsLogs, { recursive: true });
  // The file has no extension, hence the `.txt` that it gets in the archive.
  await writeFile(join(windowsLogs, 'velkor-desktop'), 'log');
  await windows.handler.saveLogs(consoleLogs);
  expect(await windows.savedFiles()).toEqual([
    ['system-velkor-desktop-20250102030405.txt', 'log'],
    consoleFile,
  ]);
});

test('writes nothing when the user cancels', async () => {
  const { handler, folder } = await createHandler('linux', true);
  expect(await handler.saveLogs(consoleLogs)).toEqual([]);
  // The folder `settings` comes from the configuration registry of the test; no `logs.zip` stands
  // beside it.
  expect(await readdir(folder)).toEqual(['settings']);
});
