import { startFakeApi } from '@velkor-desktop/api/testing';
import { process, window } from '@velkor-desktop/api/testing/module';
import { beforeEach, expect, test, vi } from 'vitest';
import { RosettaProvisioner } from './RosettaProvisioner.ts';

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  return () => vi.restoreAllMocks();
});

const MAC = { platform: 'darwin', arch: 'arm64', release: '25.3.0', isEnabled: true } as const;

/** A system whose programs fail with what they print to standard error, by a part of their command line. */
function setUp(
  { platform, arch, release, isEnabled }: { [Key in keyof typeof MAC]: unknown },
  failures: Record<string, string> = {},
) {
  const fake = startFakeApi({ platform: platform === 'linux' ? 'linux' : 'darwin' });
  const commands: string[] = [];
  process.exec = async (program, args = [], options) => {
    const command = [program, ...args].join(' ');
    commands.push(`${options?.env?.CONTAINERS_MACHINE_PROVIDER ?? ''} ${command}`.trim());
    const failure = Object.keys(failures).find(part => command.includes(part));
    if (failure) throw Object.assign(new Error(failure), { stderr: failures[failure] });
    return { command, stdout: '', stderr: '' };
  };
  const updateRosettaSetting = vi.fn(async () => {});
  const isRosettaEnabled = async () => isEnabled === true;
  const provisioner = new RosettaProvisioner(
    { isRosettaEnabled, updateRosettaSetting },
    { arch: String(arch), release: String(release) },
  );
  return { fake, provisioner, commands, updateRosettaSetting };
}

test.each([
  [{}, '5.6.0', 'applehv', true],
  [{ platform: 'linux' }, '5.6.0', 'applehv', false],
  [{ arch: 'x64' }, '5.6.0', 'applehv', false],
  [{ release: '24.5.0' }, '5.6.0', 'applehv', false],
  [{ isEnabled: false }, '5.6.0', 'applehv', false],
  [{}, '5.5.0', 'applehv', false],
  [{}, 'unreadable', 'applehv', false],
  [{}, '5.6.0', 'libkrun', false],
])(
  'on %j an engine %s needs the file in a machine of type %s: %s',
  async (host, version, vmType, expected) => {
    const { provisioner } = setUp({ ...MAC, ...host });
    expect(await provisioner.needsRosettaEnableFile(version, vmType)).toBe(expected);
  },
);

const TEST = 'applehv velkor machine ssh one test -f /etc/containers/enable-rosetta';
const TOUCH = 'applehv velkor machine ssh one sudo touch /etc/containers/enable-rosetta';

test.each([
  ['6.1.0', {}, false, [TEST]],
  ['6.1.0', { 'test -f': '' }, true, [TEST, TOUCH, 'applehv velkor machine restart one']],
  [
    '6.0.9',
    { 'test -f': '' },
    true,
    [TEST, TOUCH, 'applehv velkor machine stop one', 'applehv velkor machine start one'],
  ],
  ['6.1.0', { 'test -f': '', touch: '' }, false, [TEST, TOUCH]],
])(
  'restarts a machine of engine %s that lacked the file: %j',
  async (version, failures, expected, expectedCommands) => {
    const { provisioner, commands } = setUp(MAC, failures);
    expect(await provisioner.provisionAndRestartForRosetta('one', 'applehv', version)).toBe(expected);
    expect(commands).toEqual(expectedCommands);
  },
);

test('offers to do without Rosetta where it isn’t installed', async () => {
  const { provisioner, updateRosettaSetting } = setUp(MAC, { 'arch -arch x86_64': 'arch: Bad CPU type' });
  window.showInformationMessage = async (_message, ...buttons) => String(buttons.at(-1));
  await provisioner.checkRosettaMacArm();
  expect(updateRosettaSetting).toHaveBeenCalledExactlyOnceWith(false);

  const working = setUp(MAC);
  await working.provisioner.checkRosettaMacArm();
  expect(working.commands).toHaveLength(1);
  expect(working.fake.callsOf('window.showInformationMessage')).toEqual([]);
});
