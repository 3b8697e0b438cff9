import { access, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type CheckResult, commands } from '@velkor-desktop/api';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type EngineAnswers, failWith, SILENCE, scriptEngine } from '../testing/scriptEngine.ts';

const host = { release: '', memory: 0 };
beforeEach(() => void Object.assign(host, { release: '10.0.19043', memory: 5 * 2 ** 30 }));
vi.mock('node:os', async importOriginal => ({
  ...(await importOriginal<typeof import('node:os')>()),
  release: () => host.release,
  totalmem: () => host.memory,
}));

/** What a Windows says of itself on which everything is fine. */
const READY: EngineAnswers = {
  'velkor.exe --version': 'velkor version 6.2.0',
  VirtualMachinePlatform: 'VirtualMachinePlatform',
  VirtualizationFirmwareEnabled: 'True',
  HypervisorPresent: 'False',
  'whoami.exe': ' True\r\n',
  WindowsPrincipal: 'True',
  '@(Get-Service vmms).Status': 'Running',
  'Get-Service vmms': '',
  '--set-default-version 2': 'Done',
  'wsl --version': 'WSL-Version: 2.7.5.0\r\nKernel-Version: 5.15.90.1',
};
const MEMBERSHIP = 'Hyper-V Administrators group membership:\r\n\r\n  Current user is';

async function setUp(changes: EngineAnswers = {}) {
  // The changed ones are looked at first.
  const answers = { ...changes, ...READY, ...changes };
  const windows = await scriptEngine('win32', answers);
  /** The texts of all that isn't as it should be, by the checks' titles. */
  const findProblems = async (): Promise<Record<string, CheckResult>> => {
    const problems: Record<string, CheckResult> = {};
    for (const check of windows.winPlatform.getPreflightChecks()) {
      const result = await check.execute();
      if (!result.successful) problems[check.title] = result;
    }
    return problems;
  };
  return { ...windows, answers, findProblems };
}

test('finds nothing wrong with a Windows that has everything', async () => {
  const { winPlatform, findProblems, telemetryLogger, calls } = await setUp();
  expect(await findProblems()).toEqual({});
  expect(telemetryLogger.logUsage).not.toHaveBeenCalled();
  calls.length = 0;
  expect([await winPlatform.isWSLEnabled(), await winPlatform.isHyperVEnabled()]).toEqual([true, true]);
  expect(calls).toEqual([expect.stringContaining('@(Get-Service vmms).Status')]);
});

test.each<[string, EngineAnswers, string, string, Partial<typeof host>?]>([
  ['Windows 8', {}, 'Windows Version', 'only on Windows 10', { release: '6.2.9200' }],
  ['an old build', {}, 'Windows Version', 'Build 19043 or later', { release: '10.0.19042' }],
  ['little memory', {}, 'RAM', 'at least 5GB', { memory: 4 * 2 ** 30 }],
  [
    'no virtualization',
    { VirtualizationFirmwareEnabled: failWith('denied') },
    'BIOS Virtualization Enabled',
    'CPU virtualization',
  ],
  [
    'no feature',
    { VirtualMachinePlatform: '' },
    'WSL platform',
    'Virtual Machine Platform should be enabled',
  ],
  ['no WSL', { 'wsl --version': failWith('') }, 'WSL platform', 'WSL version should be >= 1.2.5.'],
  ['an old WSL', { 'wsl --version': 'Versione WSL: 1.1.3' }, 'WSL platform', 'Your WSL version is 1.1.3 but'],
  [
    'a WSL too old for the engine',
    { 'wsl --version': 'WSL 版本：2.6.1.0' },
    'WSL Version for Velkor',
    'requires WSL 2.7.5 or later, but WSL 2.6.1.0 is installed',
  ],
  ['no WSL 2', { 'wsl --set-default': '' }, 'WSL platform', 'WSL2 is not installed.'],
  ['no Hyper-V', { 'Get-Service vmms': failWith('none') }, 'Hyper-V Platform', 'Hyper-V is not installed'],
  ['a stopped Hyper-V', { Status: 'Stopped' }, 'Hyper-V Platform', 'Hyper-V is not running'],
  ['an old engine', { 'exe --version': 'velkor version 5.1.0' }, 'Hyper-V Platform', 'version >= 5.2.0.'],
  ['no rights', { 'whoami.exe': 'False' }, 'Hyper-V Platform', 'You must have administrative rights'],
  ['no elevation', { WindowsPrincipal: 'False' }, 'Hyper-V Platform', 'You must run Velkor Desktop with'],
])('tells of %s', async (_case, changes, title, description, hostChanges) => {
  Object.assign(host, hostChanges);
  const { findProblems } = await setUp(changes);
  const problems = await findProblems();
  expect(problems[title]?.description).toContain(description);
  const isMust = ['Windows Version', 'RAM'].includes(title);
  expect(problems[title]?.severity).toBe(isMust ? undefined : 'warning');
});

test.each<[string, EngineAnswers, boolean]>([
  ['a member of Hyper-V’s group without other rights', { 'whoami.exe': '' }, true],
  ['a member who hasn’t elevated the application', { WindowsPrincipal: '' }, true],
  ['somebody else', { 'whoami.exe': '', '--status': `${MEMBERSHIP} NOT a member` }, false],
  ['a member whose engine knows nothing of it', { 'whoami.exe': '', 'exe --version': '5.9.0' }, false],
  ['a member without Hyper-V', { 'whoami.exe': '', 'Get-Service': failWith('') }, false],
])('lets %s use Hyper-V, or not', async (_case, changes, expected) => {
  const { winPlatform } = await setUp({
    ...changes,
    '--status': changes['--status'] ?? `${MEMBERSHIP} a member`,
  });
  expect(await winPlatform.isHyperVEnabled()).toBe(expected);
});

test('installs WSL for those who may, and tells that Windows must be restarted', async () => {
  const { api, answers, calls, findProblems, winPlatform } = await setUp({
    '--set-default-version 2': '',
    'wsl --version': failWith('not installed'),
    VirtualMachinePlatform: '',
  });
  for (const check of winPlatform.getPreflightChecks()) await check.init?.();
  commands.registerCommand('velkor.onboarding.checkRequirementsCommand', findProblems);
  const fixCommand = { id: 'velkor.onboarding.installWSL', title: 'Install WSL2' };
  expect((await findProblems())['WSL platform']).toMatchObject({ fixCommand });
  expect(await winPlatform.isWSLEnabled()).toBe(false);

  answers['wsl --install'] = failWith('', 'N\0o\0 \0s\0p\0a\0c\0e\0');
  await expect(commands.executeCommand(fixCommand.id)).rejects.toThrow('No space');
  answers['wsl --install'] = '';
  answers['--set-default-version 2'] = 'Done';
  answers['wsl -l'] = failWith('', 'Error code: Wsl/WSL_E_WSL_OPTIONAL_COMPONENT_REQUIRED');
  await commands.executeCommand(fixCommand.id);
  expect(calls).toContain('wsl --install --no-distribution');
  expect((await findProblems())['WSL platform']?.description).toContain('needs to be restarted');

  Object.assign(answers, READY, { 'wsl -l': '' });
  expect(await findProblems()).toEqual({});
  await commands.executeCommand(fixCommand.id);
  expect(await winPlatform.isWSLEnabled()).toBe(true);
  api.stop();
});

test.each([
  ['--set-default-version 2', 'Could not detect WSL2'],
  ['wsl -l', 'Could not detect WSL2'],
  ['wsl --version', 'WSL version should be >= 1.2.5.'],
  ['VirtualMachinePlatform', 'Virtual Machine Platform should be enabled'],
])('has no WSL while nothing answers %s, and asks again later', async (question, description) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { answers, findProblems, winPlatform } = await setUp({ [question]: SILENCE });
  const problems = findProblems();
  await vi.advanceTimersByTimeAsync(60_000);
  expect((await problems)['WSL platform']?.description).toContain(description);
  const isEnabled = winPlatform.isWSLEnabled();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await isEnabled).toBe(false);
  Object.assign(answers, { [question]: '' }, READY);
  expect(await winPlatform.isWSLEnabled()).toBe(false);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await winPlatform.isWSLEnabled()).toBe(true);
});

test('asks for a missing Virtual Machine Platform only once', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { telemetryLogger, winPlatform } = await setUp({ VirtualMachinePlatform: '' });
  for (let minute = 0; minute < 2; minute++) {
    expect(await winPlatform.isWSLEnabled()).toBe(false);
    await vi.advanceTimersByTimeAsync(60_000);
  }
  expect(telemetryLogger.logUsage).toHaveBeenCalledOnce();
});

test('a WSL without distributions will do', async () => {
  const { winPlatform } = await setUp({ 'wsl -l': failWith('', 'Wsl/WSL_E_DEFAULT_DISTRO_NOT_FOUND') });
  expect(await winPlatform.isWSLEnabled()).toBe(true);
  expect(console.error).not.toHaveBeenCalled();
});

test.each([
  ['6.0.0-rc1', '2.6.1.0', false],
  ['6.1.4', '2.7.10.0', true],
  ['6.1.4', 'not-a-version', true],
  ['5.8.9', '2.6.1.0', true],
])('an engine of version %s runs on WSL %s: %s', async (engine, wsl, expected) => {
  const { winPlatform } = await setUp({ 'wsl --version': `WSL version: ${wsl}` });
  expect((await winPlatform.wslVelkorVersionCheck.executeFor(engine)).successful).toBe(expected);
});

test('removes the socket that a machine has left behind', async () => {
  const { winPlatform } = await setUp();
  const log = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  onTestFinished(() => void vi.unstubAllEnvs());
  vi.stubEnv('TEMP', '');
  vi.stubEnv('LOCALAPPDATA', '');
  expect(await winPlatform.removeStaleApiSocket('dev', log)).toBe(false);
  expect(log.warn).toHaveBeenCalledWith(expect.stringContaining('neither TEMP nor LOCALAPPDATA'));
  vi.stubEnv('LOCALAPPDATA', 'C:\\Users\\a b\\Local\\');
  expect(winPlatform.getApiSocketPath('dev')).toBe('C:\\Users\\a b\\Local\\Temp\\velkor\\dev-api.sock');

  const path = join(await createTemporaryFolder(), 'dev-api.sock');
  winPlatform.getApiSocketPath = () => path;
  await writeFile(path, '');
  expect(await winPlatform.removeStaleApiSocket('dev', log)).toBe(true);
  await expect(access(path)).rejects.toThrow('ENOENT');
  expect(await winPlatform.removeStaleApiSocket('dev', log)).toBe(false);
  expect(log.warn).toHaveBeenCalledOnce();
  await mkdir(path);
  expect(await winPlatform.removeStaleApiSocket('dev', log)).toBe(false);
  expect(log.warn).toHaveBeenCalledTimes(2);
});
