import { expect, test, vi } from 'vitest';
import { type EngineAnswers, failWith, scriptEngine } from '../testing/scriptEngine.ts';
import { MachineTelemetry } from './MachineTelemetry.ts';
import { getQemuVersion } from './toolVersions.ts';

const INFO = {
  host: { cpus: 4, conmon: { version: '2.1' }, distribution: { variant: 'coreos' } },
  version: null,
};

test.each<['linux' | 'darwin' | 'win32', string, EngineAnswers, Record<string, unknown>]>([
  ['linux', 'qemu', { qemu: 'QEMU emulator version 8.1.1\nCopyright' }, { qemuVersion: '8.1.1' }],
  ['linux', 'qemu', { qemu: failWith('none') }, { errorQemuVersion: failWith('none') }],
  [
    'darwin',
    'libkrun',
    { which: '/opt/velkor/bin/velkor', krunkit: 'krunkit 1.2.3', info: 'nothing' },
    {
      velkorCliSource: 'installer',
      krunkitPath: '/opt/velkor/bin',
      krunkitVersion: '1.2.3',
      errorVelkorMachineInfo: true,
    },
  ],
  [
    'win32',
    'wsl',
    {
      'wsl --version':
        ' Versione WSL: 1.2.5.0\r\n Versione kernel: 5.15.90.1\r\n3\r\n4\r\n5\r\n6\r\nVersione di Windows: 10.0.22621',
      info: INFO,
    },
    {
      wslVersion: '1.2.5.0',
      wslKernelVersion: '5.15.90.1',
      wslWindowsVersion: '10.0.22621',
      velkorMachineCpus: 4,
      velkorMachineConmonVersion: '2.1',
      velkorMachineDistribution: { variant: 'coreos' },
      velkorMachineVersion: undefined,
    },
  ],
])('tells on what a machine runs: %s, %s, %o', async (platform, provider, answers, expected) => {
  const { telemetryLogger, velkorBinary } = await scriptEngine(platform, answers);
  const telemetry = new MachineTelemetry({ ...telemetryLogger, isUsageEnabled: true }, velkorBinary);
  telemetry.sendTelemetryRecords('velkor.machine.start', { provider }, true);
  await vi.waitFor(() => expect(telemetryLogger.logUsage).toHaveBeenCalledOnce());
  expect(telemetryLogger.logUsage.mock.calls[0]).toMatchObject([
    'velkor.machine.start',
    { provider, ...expected },
  ]);
});

test('knows no emulator for other processors', async () => {
  const { calls } = await scriptEngine('linux', {});
  expect(await getQemuVersion('mips')).toBeUndefined();
  expect(calls).toEqual([]);
});
