import { cpus, totalmem } from 'node:os';
import { env, type TelemetryLogger } from '@velkor-desktop/api';
import { getVelkorLocationMac } from '../engine/getVelkorLocationMac.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';

export type TelemetryRecord = Record<string, unknown>;

/** Tells what became of operations on machines, and on what kind of system, if the user has agreed to it. */
export class MachineTelemetry {
  constructor(
    readonly telemetryLogger: TelemetryLogger,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
  ) {}

  /** Returns at once: what the record still needs is found out behind the operation's back. */
  sendTelemetryRecords(eventName: string, record: TelemetryRecord): void {
    if (!this.telemetryLogger.isUsageEnabled) return;
    this.#send(eventName, record).catch((error: unknown) => {
      console.error('Error while logging telemetry', error);
    });
  }

  async #send(eventName: string, record: TelemetryRecord): Promise<void> {
    const installed = await this.velkorBinary.getBinaryInfo();
    const processors = cpus();
    this.telemetryLogger.logUsage(eventName, {
      ...record,
      ...(installed && { velkorCliVersion: installed.version }),
      hostMemory: totalmem(),
      hostCpus: processors.length,
      hostCpuModel: processors[0]?.model,
      ...(env.isMac && (await describeLocation())),
    });
  }
}

async function describeLocation(): Promise<TelemetryRecord> {
  const { source, foundPath, error } = await getVelkorLocationMac();
  return {
    velkorCliSource: source,
    velkorCliFoundPath: foundPath,
    ...(error !== undefined && { errorVelkorSource: error }),
  };
}
