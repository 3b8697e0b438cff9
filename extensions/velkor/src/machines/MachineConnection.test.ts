/*
 * Checks what a machine's connection does to the engine, by comparing the commands that the engine
 * gets. The setup scripts one machine, lets the monitor list it and takes the connection that
 * results. Tests that need the world to change alter the shared answers and let the monitor list
 * again.
 */
import { inspect } from 'node:util';
import type { ConnectionParameters } from '@velkor-desktop/api';
import { containerEngine, window } from '@velkor-desktop/api';
import { expect, test, vi } from 'vitest';
import { createMachine, type EngineAnswers, failWith, scriptEngine } from '../testing/scriptEngine.ts';
import type { MachineJSON } from './MachineInfo.ts';

const NAME = 'velkor-machine-default';
const context = { log: { log: () => {}, warn: () => {}, error: () => {} } };

/**
 * Writes into the `answers` that it's given, so a test that keeps the object can change later
 * answers. The version and the list are overwritten here; a test sets its own list afterwards.
 */
async function setUp(
  platform: 'linux' | 'darwin' | 'win32',
  version: string,
  machine: Partial<MachineJSON> = {},
  answers: EngineAnswers = {},
) {
  answers['--version'] = `velkor version ${version}`;
  answers['machine list'] = [createMachine(machine)];
  answers[`machine inspect ${NAME}`] = [];
  const engine = await scriptEngine(platform, answers);
  await engine.machineMonitor.updateMachines();
  const connection = engine.api.providers[0]?.containerConnections[0];
  if (!connection?.lifecycle) throw new Error('There is no connection');
  // Leaves out the commands that only ask, so that what remains is what would change a machine.
  const changes = () =>
    engine.calls.filter(call => !/inspect|list|powershell|--status|--set-default/.test(call));
  return { ...engine, connection, lifecycle: connection.lifecycle, changes };
}

/**
 * Sizes are in bytes, while the engine takes whole units: 4,000,000,000 bytes are 3814 MiB and
 * 100,000,000,000 bytes are 93 GiB, both rounded down.
 */
const FORM: ConnectionParameters = {
  'velkor.machine.cpus': 1,
  'velkor.machine.memory': 4_000_000_000,
  'velkor.machine.diskSize': 100_000_000_000,
  'velkor.machine.rootful': true,
  'velkor.machine.importNativeCA': false,
};

// Each gets the same full form, and what its type or version doesn't support must be missing from
// the command, not cause an error.
test.each([
  ['darwin', 'applehv', '5.3.0', '--cpus 1 --memory 3814 --disk-size 93 --rootful=true'],
  ['win32', 'hyperv', '5.3.0', '--cpus 1 --memory 3814 --rootful=true'],
  ['win32', 'wsl', '6.0.0', '--rootful=true --import-native-ca=false'],
  ['linux', 'qemu', '6.0.0', '--import-native-ca=false'],
] as const)('changes what can be changed: %s, %s, %s', async (platform, VMType, version, expected) => {
  const { lifecycle, changes } = await setUp(platform, version, { VMType });
  await lifecycle.edit?.(context, FORM);
  expect(changes()).toEqual([`${VMType}: machine set ${NAME} ${expected}`]);
});

test('a machine that stays can do what the engine has learned in an update', async () => {
  const answers: EngineAnswers = {};
  const engine = await setUp('win32', '5.3.0', { VMType: 'wsl' }, answers);
  answers['--version'] = 'velkor version 6.2.0';
  engine.provider.updateVersion('6.2.0');
  for (let pass = 0; pass < 2; pass++) await engine.machineMonitor.updateMachines();
  // Read anew from the provider, because the connection from the setup keeps the set of properties
  // that it was made with.
  const [connection] = engine.api.providers[0]?.containerConnections ?? [];
  await connection?.lifecycle?.edit?.(context, { 'velkor.machine.importNativeCA': true });
  expect(engine.changes()).toEqual([`wsl: machine set ${NAME} --import-native-ca=true`]);
});

// 3,500,000,000 bytes are 3337 MiB when rounded down. Hyper-V gets 3336, the even number below.
// The value comes as text here, which has to work as well as a number.
test.each([
  ['hyperv', 3336],
  ['applehv', 3337],
])('gives %s as much memory as it takes', async (VMType, memory) => {
  const platform = VMType === 'hyperv' ? 'win32' : 'darwin';
  const { lifecycle, changes } = await setUp(platform, '6.0.0', { VMType });
  await lifecycle.edit?.(context, { 'velkor.machine.memory': '3500000000' });
  expect(changes()).toEqual([`${VMType}: machine set ${NAME} --memory ${memory}`]);
});

test('other extensions, which get the connection, see nothing of what is behind it', async () => {
  const { connection } = await setUp('linux', '6.0.0');
  // `inspect` shows fields that are private to TypeScript alone, but not those with `#`, so a
  // field changed from one to the other fails here.
  expect(inspect(connection, { depth: Infinity })).not.toMatch(/MachineOperations|identityPath/);
});

test('a machine beside another is changed and deleted as what it is', async () => {
  const answers: EngineAnswers = { 'machine inspect': [] };
  const engine = await setUp('win32', '5.3.0', { VMType: 'wsl' }, answers);
  answers['machine list'] = [
    createMachine({ VMType: 'wsl' }),
    createMachine({ Name: 'b', VMType: 'hyperv' }),
  ];
  await engine.machineMonitor.updateMachines();
  // For each property, the names of the machines whose form shows it.
  const forms = () =>
    ['CPU', 'DiskSize', 'Rootful'].map(property =>
      engine.api.contextValues.get(`velkor.velkorMachineEdit${property}Supported`),
    );
  // With this version, the WSL machine can change just its rootful setting, and the one in Hyper-V
  // its processors as well.
  expect(forms()).toEqual([['b'], [], [NAME, 'b']]);
  const [, hyperV] = engine.api.providers[0]?.containerConnections ?? [];
  await hyperV?.lifecycle?.delete?.(context.log);
  expect(engine.changes()).toEqual(['hyperv: machine rm -f b']);
  answers['machine list'] = [createMachine({ VMType: 'wsl' })];
  await engine.machineMonitor.updateMachines();
  // The name has to leave the forms together with the machine.
  expect(forms()).toEqual([[], [], [NAME]]);
});

// Either a WSL machine of the same name is listed beside the Hyper-V one, or it has replaced it.
// In both cases the name alone would lead to the wrong machine.
test.each([
  ['has its name', [{ VMType: 'wsl' }, { Name: 'b', Running: true }, { VMType: 'hyperv' }]],
  ['came in its place', [{ VMType: 'wsl' }, { Name: 'b', Running: true }]],
])('deletes the machine that is shown, not another that %s', async (_case, machines) => {
  const answers: EngineAnswers = {};
  const engine = await setUp('win32', '5.3.0', { VMType: 'hyperv' }, answers);
  answers['machine list'] = [
    createMachine({ VMType: 'hyperv' }),
    createMachine({ Name: 'b', Running: true }),
  ];
  await engine.machineMonitor.updateMachines();
  answers['machine list'] = machines.map(createMachine);
  // The user does it while the monitor is at work.
  containerEngine.info = async engineId => {
    // This lifecycle was made for the Hyper-V machine and keeps hold of it, so the command has to
    // go to that provider whatever the list says now.
    await engine.lifecycle.delete?.(context.log);
    return { engineId, engineName: '', engineType: 'velkor' };
  };
  await engine.machineMonitor.updateMachines();
  expect(engine.changes()).toContain(`hyperv: machine rm -f ${NAME}`);
});

test('offers no form where nothing can be changed', async () => {
  const { lifecycle } = await setUp('linux', '5.8.0');
  // The property is missing altogether, which is how the application can tell.
  expect(lifecycle.edit).toBeUndefined();
});

// The change fails, yet the machine has to be started again. That start succeeds and clears the
// connection's error, while the caller still gets the failure of the change.
test('stops a machine to change it, and starts it again, also when that fails', async () => {
  const answers = { 'machine set': failWith('no such size') };
  const { connection, lifecycle, changes } = await setUp('darwin', '5.8.0', { Running: true }, answers);
  await expect(lifecycle.edit?.(context, { 'velkor.machine.cpus': 99 })).rejects.toThrow('no such size');
  const words = [`stop ${NAME}`, `set ${NAME} --cpus 99`, `start ${NAME}`];
  expect(changes()).toEqual(words.map(command => `applehv: machine ${command}`));
  expect(connection.error).toBeUndefined();
});

test('offers to make a machine again that WSL can’t boot', async () => {
  const words = 'wsl bootstrap script failed: exit status 0xffffffff';
  const answers: EngineAnswers = { 'machine start': failWith(words) };
  const engine = await setUp('win32', '5.2.0', { VMType: 'wsl' }, answers);
  const { connection, lifecycle, changes } = engine;
  await expect(lifecycle.start?.(context)).rejects.toThrow(words);
  expect(connection.error).toContain(words);

  window.showInformationMessage = async (_message, answer) => String(answer);
  // The machine is removed before it's made again. As making it fails, the engine has none left to
  // list, and the provider goes back to `installed`.
  answers['machine list'] = [];
  answers['machine init'] = failWith('no space left');
  await expect(lifecycle.start?.(context)).rejects.toThrow('no space left');
  expect(connection.error).toContain('no space left');
  expect(engine.provider.status).toBe('installed');

  // Only this answer changes: `machine start` still fails, so the user's "Yes" leads to a new
  // machine once more.
  answers['machine init'] = '';
  await lifecycle.start?.(context);
  expect(connection.error).toBeUndefined();
  const size = '--cpus 2 --memory 1908 --disk-size 46';
  // Earlier attempts have left commands of their own, so just the last two are compared.
  expect(changes().slice(-2)).toEqual([
    `wsl: machine rm -f ${NAME}`,
    `wsl: machine init ${size} --rootful ${NAME}`,
  ]);
});

test('on Windows, removes what a stopped machine has left of its socket', async () => {
  const { lifecycle, winPlatform } = await setUp('win32', '5.2.0', { VMType: 'hyperv' });
  // Replaced to see the call; the machine has to be started for it to happen.
  winPlatform.removeStaleApiSocket = vi.fn(async () => true);
  await lifecycle.start?.(context);
  expect(winPlatform.removeStaleApiSocket).toHaveBeenCalledWith(NAME, expect.anything());
});
