import { cpus, totalmem } from 'node:os';
import { env, type TelemetryLogger } from '@velkor-desktop/api';
import { getVelkorLocationMac } from '../engine/getVelkorLocationMac.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import { VMTYPE } from '../machines/machineTypes.ts';
import { getWSLVersionData } from '../platforms/windows/getWSLVersionData.ts';
import { describeEngine } from './describeEngine.ts';
import { getKrunkitVersion, getQemuVersion } from './toolVersions.ts';

export type TelemetryRecord = Record<string, unknown>;

const INSTALLED_TOOLS = '/opt/velkor/bin';

/** Tells what became of operations on machines, and on what kind of system, if the user has agreed to it. */
export class MachineTelemetry {
  constructor(
    readonly telemetryLogger: TelemetryLogger,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
  ) {}

  /** Returns at once: what the record still needs is found out behind the operation's back. */
  sendTelemetryRecords(eventName: string, record: TelemetryRecord, includeMachineStats = false): void {
    if (!this.telemetryLogger.isUsageEnabled) return;
    this.#send(eventName, record, includeMachineStats).catch((error: unknown) => {
      console.error('Error while logging telemetry', error);
    });
  }

  async #send(eventName: string, record: TelemetryRecord, includeMachineStats: boolean): Promise<void> {
    const installed = await this.velkorBinary.getBinaryInfo();
    const processors = cpus();
    this.telemetryLogger.logUsage(eventName, {
      ...record,
      ...(installed && { velkorCliVersion: installed.version }),
      hostMemory: totalmem(),
      hostCpus: processors.length,
      hostCpuModel: processors[0]?.model,
      ...(await describeTools(record.provider)),
      ...(includeMachineStats && !env.isLinux && (await describeEngine())),
    });
  }
}

/** The versions of what runs machines on this system. */
async function describeTools(provider: unknown): Promise<TelemetryRecord> {
  if (env.isWindows) {
    return orError('wsl', 'errorWslVersion', async () => {
      const { wslVersion, windowsVersion, kernelVersion } = await getWSLVersionData();
      return { wslVersion, wslWindowsVersion: windowsVersion, wslKernelVersion: kernelVersion };
    });
  }
  if (env.isMac) return describeMac(provider);
  if (provider !== VMTYPE.QEMU) return {};
  return orError('qemu', 'errorQemuVersion', async () => ({ qemuVersion: await getQemuVersion() }));
}

async function describeMac(provider: unknown): Promise<TelemetryRecord> {
  const { source, foundPath, error } = await getVelkorLocationMac();
  const krunkitPath = source === 'installer' ? INSTALLED_TOOLS : undefined;
  return {
    velkorCliSource: source,
    velkorCliFoundPath: foundPath,
    ...(error !== undefined && { errorVelkorSource: error }),
    ...(provider === VMTYPE.LIBKRUN &&
      (await orError('krunkit', 'errorKrunkitVersion', async () => ({
        ...(krunkitPath && { krunkitPath }),
        krunkitVersion: await getKrunkitVersion(krunkitPath),
      })))),
  };
}

/** A lookup that fails tells so in its place. */
async function orError(
  tool: string,
  field: string,
  lookup: () => Promise<TelemetryRecord>,
): Promise<TelemetryRecord> {
  try {
    return await lookup();
  } catch (error: unknown) {
    console.trace(`unable to check ${tool} version`, error);
    return { [field]: error };
  }
}
