import { process } from '@velkor-desktop/api';
import { type FakeApiOptions, startFakeApi } from '@velkor-desktop/api/testing';
import { RunError } from '@velkor-desktop/core-api/run-error';
import { onTestFinished, vi } from 'vitest';
import { ExtensionBindings } from '../inject/ExtensionBindings.ts';
import type { MachineJSON } from '../machines/MachineInfo.ts';
import { ExtensionNotifications } from '../notifications/ExtensionNotifications.ts';

// It would ask the engine of the computer that the test runs on, also after the test.
ExtensionNotifications.prototype.checkMacSocket = async () => {};

/** The answer of a program that hangs until it is ended. */
export const SILENCE = {};

/** By a part of the command, program included: what is printed, or how it fails. The first one that fits counts. */
export type EngineAnswers = Record<string, string | object | Error>;

export const failWith = (stderr: string, stdout = ''): RunError =>
  new RunError({
    name: 'failed',
    message: `failed: ${stderr}`,
    command: 'velkor',
    stdout,
    stderr,
    killed: false,
  });

/** A system that isn't here. Notes what the engine's program is asked, with the machine's type, and other programs. */
export function scriptSystem(platform: FakeApiOptions['platform'], answers: EngineAnswers) {
  for (const method of ['log', 'debug', 'trace', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockReturnValue();
  }
  onTestFinished(() => void vi.restoreAllMocks());
  const api = startFakeApi({ platform, extensionId: 'velkor-desktop.velkor' });
  const calls: string[] = [];
  process.exec = async (program, args = [], options) => {
    const line = args.join(' ');
    const command = `${program} ${line}`;
    const type = options?.env?.CONTAINERS_MACHINE_PROVIDER;
    const isEngine = /^velkor/.test(program);
    const rights = options?.isAdmin ? 'admin' : type;
    if (isEngine && args[0] !== '--version') calls.push(rights ? `${rights}: ${line}` : line);
    else if (!isEngine) calls.push(options?.isAdmin ? `admin: ${command}` : command);
    const [, answer = ''] = Object.entries(answers).find(([part]) => command.includes(part)) ?? [];
    if (answer === SILENCE) {
      await new Promise(resolve => options?.token?.onCancellationRequested(resolve));
      throw failWith('killed');
    }
    if (answer instanceof Error) throw answer;
    return {
      command: program,
      stdout: typeof answer === 'string' ? answer : JSON.stringify(answer),
      stderr: '',
    };
  };
  return { api, calls };
}

/** The extension's services on such a system. */
export async function scriptEngine(platform: FakeApiOptions['platform'], answers: EngineAnswers) {
  const { api, calls } = scriptSystem(platform, answers);
  const telemetryLogger = {
    ...{ isUsageEnabled: false, isErrorsEnabled: false, dispose: () => {} },
    ...{ logUsage: vi.fn(), logError: vi.fn(), onDidChangeEnableStates: vi.fn() },
  };
  const services = await new ExtensionBindings(api.context, telemetryLogger).init();
  return { api, calls, telemetryLogger, ...services };
}

export function createMachine(machine: Partial<MachineJSON> = {}): MachineJSON {
  return {
    Name: 'velkor-machine-default',
    CPUs: 2,
    Memory: '2000000000',
    DiskSize: '50000000000',
    Running: false,
    Starting: false,
    Default: true,
    VMType: 'applehv',
    Port: 2222,
    RemoteUsername: 'core',
    IdentityPath: '/key',
    ...machine,
  };
}
