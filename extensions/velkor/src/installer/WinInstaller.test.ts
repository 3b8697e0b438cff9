/*
 * Tests WinInstaller together with the real VelkorWindowsLegacyInstaller, while the answers of the
 * programs they start are scripted. The keys of the answers pick out calls, such as msiexec or the
 * registry queries for the legacy engine and the uninstall entries. What was run, and in which
 * order, is then compared with what the user was shown.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { commands } from '@velkor-desktop/api';
import { RunError } from '@velkor-desktop/core-api/run-error';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { type EngineAnswers, failWith, scriptEngine } from '../testing/scriptEngine.ts';
import { VelkorWindowsLegacyInstaller } from './VelkorWindowsLegacyInstaller.ts';
import { WinInstaller } from './WinInstaller.ts';

const PACKAGE = 'velkor-installer-windows-amd64.msi';
const LEGACY = { InstallDir: 'C:\\Program Files\\Marbeck\\Velkor' };
/**
 * Has quotes and a space in its path, to show that the line reaches cmd.exe unchanged within the
 * outer quotes.
 */
const LINE = '"C:\\a b\\setup.exe" /uninstall /quiet';

async function setUp(answers: EngineAnswers) {
  const folder = await createTemporaryFolder();
  const { api, calls, telemetryLogger, winPlatform } = await scriptEngine('win32', answers);
  const legacyInstaller = new VelkorWindowsLegacyInstaller(telemetryLogger);
  const create = (architecture: string) =>
    new WinInstaller(folder, winPlatform, legacyInstaller, architecture);
  // Leaves out the PowerShell calls, so that only the programs that install or remove something
  // remain.
  const run = () => calls.filter(call => !call.startsWith('powershell'));
  return { api, run, telemetryLogger, folder, create };
}

const exitWith = (exitCode: number) =>
  new RunError({
    name: '',
    message: `exit code ${exitCode}`,
    exitCode,
    command: '',
    stdout: '',
    stderr: '',
    killed: false,
  });

// The columns after the answer are the result, the number of notifications and the number of error
// messages. A needed restart counts as done, and a cancelled installation is false without any
// error shown, since the user chose it.
test.each<[string, string | Error, boolean, number, number]>([
  ['is done', '', true, 1, 0],
  ['needs a restart', exitWith(3010), true, 1, 0],
  ['was cancelled', exitWith(1602), false, 0, 0],
  ['failed', exitWith(1603), false, 0, 1],
])('tells when the installation %s', async (_case, answer, expected, notifications, errors) => {
  const { api, run, folder, create } = await setUp({ msiexec: answer, Marbeck: '[]' });
  const path = join(folder, PACKAGE);
  await writeFile(path, '');
  expect(await create('x64').update()).toBe(expected);
  expect(run()).toEqual([`msiexec /package ${path}`]);
  expect(api.notifications).toHaveLength(notifications);
  expect(api.callsOf('window.showErrorMessage')).toHaveLength(errors);
  expect(api.progress.at(-1)).toEqual({ increment: -1 });
});

test('installs what is made for the processor', async () => {
  const { api, create } = await setUp({});
  // No package was written to the folder, so the message about the missing file reveals which name
  // was looked for.
  expect(await create('arm64').install()).toBe(false);
  expect(api.callsOf('window.showErrorMessage')).toEqual([
    [expect.stringMatching(/Can't find Velkor setup package! Path: .*-windows-arm64\.msi/), 'OK'],
  ]);
});

test('removes the engine of a former installer first', async () => {
  const programs = [
    { DisplayName: 'Velkor CLI', QuietUninstallString: 'other.exe' },
    { DisplayName: 'velkor', QuietUninstallString: '' },
    { DisplayName: '', QuietUninstallString: 'other.exe' },
    { DisplayName: ' VELKOR ', QuietUninstallString: LINE },
  ];
  // Only the last entry fits: its name matches once trimmed and in lower case, and it has a
  // command. The others have a longer name, no command or no name.
  const { run, telemetryLogger, folder, create } = await setUp({ Marbeck: [LEGACY], Uninstall: programs });
  await writeFile(join(folder, PACKAGE), '');
  expect(await create('x64').update()).toBe(true);
  // The order matters: the removal has to come before msiexec.
  expect(run()).toEqual([`admin: cmd.exe /s /c "${LINE}"`, expect.stringContaining('msiexec')]);
  // The record holds no error key, as the removal succeeded.
  expect(telemetryLogger.logUsage).toHaveBeenCalledWith('velkor.uninstallLegacy', {
    duration: expect.any(Number),
  });
});

test('installs nothing beside an engine that can’t be removed', async () => {
  // The legacy engine is reported as installed, but no entry tells how to remove it.
  const { run, create } = await setUp({ Marbeck: [LEGACY], Uninstall: [], other: failWith('') });
  const problem = 'cannot find the uninstall command for the Velkor legacy installer';
  await expect(create('x64').update()).rejects.toThrow(problem);
  await expect(commands.executeCommand('velkor.uninstallLegacyVelkorInstaller')).rejects.toThrow(problem);
  // Neither the update nor the command got as far as starting a program, msiexec included.
  expect(run()).toEqual([]);
});
