/*
 * Drives the set-up's commands as the steps do, by name, and reads the context values that they
 * leave. The engine's program is scripted: its answers are given per command, and its calls are
 * recorded. Configuration files are real ones in a temporary home, so removal can be checked on
 * the disk.
 */
import { access, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type CheckResult, commands, window } from '@velkor-desktop/api';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { VelkorInstall } from '../installer/VelkorInstall.ts';
import { createMachine, type EngineAnswers, failWith, scriptEngine } from '../testing/scriptEngine.ts';

async function setUp(platform: 'darwin' | 'win32', answers: EngineAnswers) {
  const home = await createTemporaryFolder();
  // Set before the engine is made, so that the folders of machines are looked for, and deleted, in
  // the temporary home only.
  vi.stubEnv('HOME', home);
  onTestFinished(() => void vi.unstubAllEnvs());
  const engine = await scriptEngine(platform, answers);
  engine.onboardingCommands.register();
  return {
    ...engine,
    run: (command: string) => commands.executeCommand(`velkor.onboarding.${command}`),
    // Undefined as long as no command has set the value.
    outcome: (key: string) => engine.api.contextValues.get(`velkor-desktop.velkor.onboarding.${key}`),
    configuration: join(home, '.config', 'containers', 'velkor', 'machine'),
  };
}

test('tells whether there are an engine, machines, and machines that are too old', async () => {
  const answers: EngineAnswers = { '--version': 'velkor version 6.2.0', 'machine list': [createMachine()] };
  const { run, outcome } = await setUp('darwin', answers);
  await run('checkInstalledCommand');
  await run('checkVelkorMachineExistsCommand');
  await run('checkUnsupportedVelkorMachine');
  expect(outcome('velkorIsNotInstalled')).toBe(false);
  expect(outcome('velkorMachineExists')).toBe(true);
  expect(outcome('unsupportedVelkorMachine')).toBe(false);

  // Changes the object that the scripted engine already holds. The same failure now has two
  // effects: no machines are found, and the old ones are noticed by the error's text.
  answers['machine list'] = failWith('incompatible machine config');
  await run('checkVelkorMachineExistsCommand');
  await run('checkUnsupportedVelkorMachine');
  expect(outcome('velkorMachineExists')).toBe(false);
  expect(outcome('unsupportedVelkorMachine')).toBe(true);
});

// Only the version's answer is scripted, and the command has to end with the message about it.
test('installs nothing over an engine that is there', async () => {
  const { run, outcome, api } = await setUp('darwin', { '--version': 'velkor version 6.2.0' });
  await run('installVelkor');
  expect(api.callsOf('window.showInformationMessage')).toEqual([
    ['Velkor 6.2.0 is installed on this system.', 'OK'],
  ]);
  expect(outcome('velkorIsNotInstalled')).toBe(false);
});

// The last row has a failure without a severity, which outweighs the warning after it.
test.each([
  [[{ successful: true }], 'ok', ['successful']],
  [[{ successful: true }, { successful: false, severity: 'warning' }], 'warnings', ['successful', 'warning']],
  [[{ successful: false }, { successful: false, severity: 'warning' }], 'failed', ['failed', 'warning']],
] as [CheckResult[], string, string[]][])('reports the checks %o', async (results, status, states) => {
  // The checks bring no description, so the title 'RAM' has to take its place in the report.
  const checks = results.map(result => ({ title: 'RAM', execute: async () => result }));
  // On the prototype, and before setUp, because the test doesn't make the instance itself.
  vi.spyOn(VelkorInstall.prototype, 'getInstallChecks').mockReturnValue(checks);
  const { run, outcome } = await setUp('darwin', {});
  await run('checkRequirementsCommand');
  expect(outcome('requirementsStatus')).toBe(status);
  expect(outcome('warningsMarkdown')).toMatchObject(states.map(state => ({ state, description: 'RAM' })));
});

test.each(['5.0.0', '6.2.0'])(
  'with engine %s, removes the machines of version 4 and only those',
  async version => {
    const { run, outcome, configuration, calls, api } = await setUp('win32', {
      '--version': `velkor version ${version}`,
      'machine list': failWith('cannot unmarshal string'),
    });
    const folder = join(configuration, 'wsl');
    await mkdir(folder, { recursive: true });
    // The first two are old, as their entry is missing or empty. The third is of a later version,
    // and the last can't be parsed.
    const files = {
      'foo.json': '{}',
      'velkor-machine-1.json': '{"GvProxy": ""}',
      'new.json': '{"GvProxy": {"Path": "/gvproxy"}}',
      'damaged.json': '{',
    };
    for (const [name, text] of Object.entries(files)) await writeFile(join(folder, name), text);

    // Nobody has said yes so far, so this run must neither delete anything nor set the outcome.
    await run('removeUnsupportedMachines');
    expect(outcome('unsupportedMachineRemoved')).toBeUndefined();
    window.showWarningMessage = async () => 'Yes';
    await run('removeUnsupportedMachines');
    expect(outcome('unsupportedMachineRemoved')).toBe('ok');

    const names = ['velkor-foo', 'velkor-machine-1'];
    // The calls of both runs are in the record, so exactly four also show that the refused one
    // touched no machine. Sorting groups them by action, then by name.
    expect(calls.filter(call => /^wsl --(terminate|unregister)/.test(call)).sort()).toEqual(
      ['--terminate', '--unregister'].flatMap(action => names.map(name => `wsl ${action} ${name}`)),
    );
    await expect(access(join(folder, 'foo.json'))).rejects.toThrow();
    // Neither a newer machine nor a file that can't be read may be deleted.
    for (const name of ['new.json', 'damaged.json']) await access(join(folder, name));
    // One message in all: the refused run ended before it could report the damaged file.
    expect(api.callsOf('window.showErrorMessage')).toEqual([[expect.stringContaining('damaged.json')]]);
  },
);
