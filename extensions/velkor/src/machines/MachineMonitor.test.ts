/*
 * Drives the monitor and the machine list with a scripted engine, and looks at the calls, the
 * provider's status, the connections and the notifications. Several tests run more than one pass,
 * because much of the behaviour depends on what the pass before left behind: usage, the choice
 * between namesakes and the WSL warning. The answers are plain objects that a test may change
 * between passes.
 */
import { containerEngine, window } from '@velkor-desktop/api';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createMachine, failWith, scriptEngine } from '../testing/scriptEngine.ts';

/**
 * The answers that every script here needs, as the version decides how machines are listed.
 */
const version = (number: string) => ({ '--version': `velkor version ${number}` });

// Before version 6 Windows is asked once for each enabled provider; from 6.0.0 on a single call
// without a provider covers both.
test.each([
  ['linux', '5.9.9', {}, ['machine list']],
  ['win32', '5.1.1', { wsl: true }, ['wsl: machine list']],
  ['win32', '5.1.1', { hyperv: true }, ['hyperv: machine list']],
  ['win32', '5.1.1', { wsl: true, hyperv: true }, ['wsl: machine list', 'hyperv: machine list']],
  ['win32', '6.0.0', { wsl: true, hyperv: true }, ['machine list']],
] as const)('lists the machines of every provider: %s, %s, %o', async (platform, number, has, expected) => {
  const { wsl = false, hyperv = false }: { wsl?: boolean; hyperv?: boolean } = has;
  const engine = await scriptEngine(platform, { ...version(number), machine: [createMachine()] });
  engine.winPlatform.isWSLEnabled = async () => wsl;
  engine.winPlatform.isHyperVEnabled = async () => hyperv;
  const { list } = await engine.velkorMachines.getJSONMachineList();
  // The script gives one machine per call, so the length shows that the lists were joined.
  expect(list).toHaveLength(expected.length);
  expect(engine.calls).toEqual(expected.map(call => `${call} --format json`));
  // The value may not have been set at all, which counts as false here.
  expect(engine.api.contextValues.get('velkor.wslHypervEnabled') ?? false).toBe(wsl && hyperv);
});

test('lists machines without waiting for what Windows says of Hyper-V, and asks again only after a no', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const answers = { ...version('6.0.0'), 'machine list': [createMachine()] };
  const { api, velkorMachines, winPlatform } = await scriptEngine('win32', answers);
  winPlatform.isWSLEnabled = async () => true;
  // This answer about Hyper-V stays open until the test gives it, so a listing that waited for it
  // would hang.
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const isHyperVEnabled = vi.spyOn(winPlatform, 'isHyperVEnabled').mockReturnValueOnce(promise);
  await velkorMachines.getJSONMachineList();
  expect((await velkorMachines.getJSONMachineList()).list).toHaveLength(1);
  // The second listing came while the question was still open and must not ask it again.
  expect(isHyperVEnabled).toHaveBeenCalledOnce();

  // It may only have missed the question, as that for the creation form.
  resolve(false);
  isHyperVEnabled.mockResolvedValueOnce(false);
  await velkorMachines.calcVelkorMachineSetting();
  // One yes, then no for good: a question too many would be counted, and would also bring the
  // wrong answer.
  isHyperVEnabled.mockResolvedValueOnce(true).mockResolvedValue(false);
  // Right after the no nothing is asked; a minute later the third question brings the yes, which
  // then holds even after ten more minutes.
  for (const [seconds, questions, hasSizes] of [
    [0, 2, false],
    [60, 3, true],
    [600, 3, true],
  ] as const) {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    await velkorMachines.getJSONMachineList();
    // The listing doesn't wait for the answer, so pending promises get a turn before the values
    // are read.
    await vi.advanceTimersByTimeAsync(0);
    expect(isHyperVEnabled).toHaveBeenCalledTimes(questions);
    expect(api.contextValues.get('velkor.velkorMachineCpuSupported')).toBe(hasSizes);
  }
});

// One running machine is enough for `ready`, whatever the others do. A starting one also says
// `Running`, so that flag alone would be misleading.
test.each([
  ['ready', [{ Running: true }, {}]],
  ['starting', [{ Running: true, Starting: true }]],
  ['configured', [{}]],
  ['installed', []],
])('the provider is %s with the machines %o', async (status, machines) => {
  // Different names, as machines with the same one would be folded into a single connection.
  const list = machines.map((machine, index) => createMachine({ Name: `m${index}`, ...machine }));
  const { api, provider, machineMonitor } = await scriptEngine('darwin', {
    ...version('6.2.0'),
    'machine list': list,
  });
  await machineMonitor.updateMachines();
  expect(provider.status).toBe(status);
  expect(api.providers[0]?.containerConnections).toHaveLength(machines.length);
  expect(api.notifications).toHaveLength(machines.length === 0 ? 1 : 0);
});

test('of two machines with one name shows the one that runs, and goes on with it when it stops', async () => {
  const answers = { ...version('6.2.0'), 'machine list': [] as object[] };
  const { api, machineMonitor } = await scriptEngine('win32', answers);
  // The rows build on each other, since one monitor goes through all four. In the second and
  // fourth nothing runs, so the machine shown before has to stay.
  for (const [running, shown] of [
    ['wsl', 'wsl'],
    ['', 'wsl'],
    ['hyperv', 'hyperv'],
    ['', 'hyperv'],
  ]) {
    // Hyper-V is listed first throughout, so the order of the list can't explain why the shown
    // machine changes.
    answers['machine list'] = ['hyperv', 'wsl'].map(VMType =>
      createMachine({ VMType, Running: VMType === running }),
    );
    await machineMonitor.updateMachines();
    const connections = api.providers[0]?.containerConnections ?? [];
    const status = running ? 'started' : 'stopped';
    expect(connections.map(({ vmType, status }) => [vmType, status()])).toEqual([[shown, status]]);
  }
});

test('shows what the engine in the machine says of it', async () => {
  const { provider, machineMonitor, velkorMachines } = await scriptEngine('darwin', {
    ...version('6.2.0'),
    'machine list': [createMachine({ Running: true })],
  });
  containerEngine.info = async engineId => {
    expect(engineId).toBe('velkor.velkor-machine-default');
    // Half of the memory and a fifth of the disk are used, and 99 idle leaves 1 percent of CPU.
    // The engine gives no `cpus`, so that number comes from the machine list.
    const sizes = { memory: 1_048_000_000, memoryUsed: 524_000_000, diskSize: 250e9, diskUsed: 50e9 };
    return { engineId, engineName: '', engineType: 'velkor', cpuIdle: 99, ...sizes };
  };
  // Two passes are needed: the first sees the machine started, and the engine is asked only when
  // it was so in the pass before.
  await machineMonitor.updateMachines();
  await machineMonitor.updateMachines();
  const usage = { cpuUsage: 1, memoryUsage: 50, diskUsage: 20, cpus: 2 };
  expect(velkorMachines.velkorMachinesInfo.get('velkor-machine-default')).toMatchObject(usage);
  expect(provider.status).toBe('ready');
});

test('warns once that WSL has failed, until it works again', async () => {
  const answers = { ...version('5.1.1'), 'machine list': failWith('Wsl/Service/E_UNEXPECTED') as object };
  const { api, machineMonitor, winPlatform } = await scriptEngine('win32', answers);
  winPlatform.isWSLEnabled = async () => true;
  const warnings = api.callsOf.bind(api, 'window.showWarningMessage');
  await machineMonitor.updateMachines();
  await machineMonitor.updateMachines();
  // Two failing passes, one warning.
  expect(warnings()).toEqual([[expect.stringContaining("'wsl --shutdown'")]]);

  const failure = answers['machine list'];
  // A pass without the error resets the warning, so the next failure is told again.
  answers['machine list'] = [];
  await machineMonitor.updateMachines();
  answers['machine list'] = failure;
  await machineMonitor.updateMachines();
  expect(warnings()).toHaveLength(2);
});

test('passes wait for each other, but not for the user', async () => {
  const { api, machineMonitor, calls } = await scriptEngine('darwin', {
    ...version('6.2.0'),
    'machine list': [createMachine({ Running: true, Default: false }), createMachine({ Name: 'other' })],
  });
  // A user who doesn't answer: this promise stays open for the whole test, and a pass that waited
  // for it would block the next one.
  window.showInformationMessage = () => new Promise(() => {});
  const passes = [machineMonitor.updateMachines(), machineMonitor.updateMachines()];
  await passes[0];
  // The second pass was asked for at once but hasn't listed anything while the first was under
  // way.
  expect(calls.filter(call => call.startsWith('machine list'))).toHaveLength(1);
  await passes[1];
  expect(api.providers[0]?.containerConnections).toHaveLength(2);
  // Both passes have run, yet the question that is still open isn't put a second time.
  expect(api.callsOf('window.showInformationMessage')).toHaveLength(1);
});

// Only output that the engine can't read as machines calls for a cleanup; both failures bring the
// notification.
test.each([
  ['cannot unmarshal string', true],
  ['some other error', false],
])('asks for the set-up when the machines can’t be listed: %s', async (stderr, needsCleanup) => {
  const answers = { ...version('6.2.0'), 'machine list': failWith(stderr) };
  const { api, machineMonitor } = await scriptEngine('darwin', answers);
  // The error still reaches whoever asked for the pass, after the notification and the context
  // were set.
  await expect(machineMonitor.updateMachines()).rejects.toThrow(stderr);
  expect(api.notifications).toHaveLength(1);
  expect(api.contextValues.get('velkor.needVelkorMachineCleanup')).toBe(needsCleanup);
});
