/*
 * Tests the commands for Docker socket compatibility on a pretended macOS, from the question to
 * the user down to the programs that get called. setUp replaces the running of programs and the
 * message box, registers the commands and returns what the tests look at: the recorded programs,
 * the logged errors and the published context value. The field isInstalled links the two ends, as
 * the fake helper sets it and isEnabled reads it.
 */
import { startFakeApi } from '@velkor-desktop/api/testing';
import { commands, process, window } from '@velkor-desktop/api/testing/module';
import { beforeEach, expect, test, vi } from 'vitest';
import { createMachine } from '../testing/scriptEngine.ts';
import { CompatibilityCommands } from './CompatibilityCommands.ts';
import { DarwinSocketCompatibility } from './DarwinSocketCompatibility.ts';
import { isDisguisedVelkorPath } from './isDisguisedVelkor.ts';

beforeEach(() => {
  for (const method of ['debug', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  // Vitest calls a function returned from beforeEach after the test, so the console is restored
  // even when the test fails.
  return () => vi.restoreAllMocks();
});

/** macOS with the engine's helper and a running machine; the user agrees to whatever is asked. */
class TestCompatibility extends DarwinSocketCompatibility {
  isInstalled = false;
  override isEnabled = () => this.isInstalled;
  protected override findMacHelper = () => '/opt/velkor/bin/velkor-mac-helper';
}

function setUp(isDisguised: () => Promise<boolean>, stderr = '') {
  const fake = startFakeApi({ platform: 'darwin' });
  const compatibility = new TestCompatibility({
    findRunningMachine: async () => createMachine({ Name: 'one', VMType: 'libkrun' }),
  });
  const programs: string[] = [];
  process.exec = async (program, args = [], options) => {
    const provider = options?.env?.CONTAINERS_MACHINE_PROVIDER;
    // Elevated calls end in "as administrator", others in the machine provider from their
    // environment. A missing provider joins as empty text, and trim removes the space it leaves.
    programs.push([program, ...args, options?.isAdmin ? 'as administrator' : provider].join(' ').trim());
    // A helper that writes to stderr leaves the state as it was, although the call itself
    // resolves.
    if (options?.isAdmin && !stderr) compatibility.isInstalled = args[0] === 'install';
    return { command: program, stdout: '', stderr };
  };
  // Picks the first button, which is the one that agrees. A message without buttons is answered
  // with undefined.
  window.showInformationMessage = async (_message, first) =>
    first === undefined ? undefined : String(first);
  const logError = vi.fn();
  new CompatibilityCommands(compatibility, { logError }, isDisguised).register();
  const isEnabled = () => fake.contextValues.get('velkor.velkorDockerCompatibilityEnabled');
  return { fake, programs, logError, isEnabled };
}

// The second case uses the real check on a path that doesn't exist, and so shows that a missing
// socket is an answer, not an error.
test.each([
  ['another engine’s', async () => false],
  ['missing', () => isDisguisedVelkorPath('/nowhere/docker.sock')],
])(
  'while the socket is %s: asks for the opposite of the current state, switches, and restarts the machine',
  async (_, isDisguised) => {
    const { programs, isEnabled } = setUp(isDisguised);
    expect(isEnabled()).toBe(false);
    await commands.executeCommand('velkor.socketCompatibilityMode');
    expect(isEnabled()).toBe(true);
    const restart = ['velkor machine stop one libkrun', 'velkor machine start one libkrun'];
    const expected = ['/opt/velkor/bin/velkor-mac-helper install as administrator', ...restart];
    // The list is polled because the restart may still be going on when the command returns.
    await vi.waitFor(() => expect(programs).toEqual(expected));
    // The same command now finds the mode enabled, so its first button disables it.
    await commands.executeCommand('velkor.socketCompatibilityMode');
    expect(isEnabled()).toBe(false);
  },
);

test('a helper that fails changes nothing, and says so', async () => {
  const { fake, isEnabled } = setUp(async () => false, 'Error: foo');
  await commands.executeCommand('velkor.enableCompatibilityMode');
  expect(isEnabled()).toBe(false);
  expect(fake.callsOf('window.showErrorMessage')).toEqual([
    ['Error running velkor-mac-helper: Error: Unable to run command: Error: Error: foo', 'OK'],
  ]);
});

test('asks nothing when the socket doesn’t answer', async () => {
  const { fake, programs, logError } = setUp(() => Promise.reject(new Error('no socket')));
  await commands.executeCommand('velkor.socketCompatibilityMode');
  // The message has no buttons, so this is a notice and not the question whether to switch.
  expect(fake.callsOf('window.showInformationMessage')).toEqual([['Could not get if Velkor is disguised']]);
  expect(logError).toHaveBeenCalledOnce();
  expect(programs).toEqual([]);
});
