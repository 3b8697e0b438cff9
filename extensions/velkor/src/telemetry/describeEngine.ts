import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { queryVelkor } from '../engine/queryVelkor.ts';
import type { TelemetryRecord } from './MachineTelemetry.ts';

/** Where the engine's description of itself has what we want to know. */
const FIELDS = {
  velkorMachineArch: ['host', 'arch'],
  velkorMachineBuildahVersion: ['host', 'buildahVersion'],
  velkorMachineConmonVersion: ['host', 'conmon', 'version'],
  velkorMachineCpus: ['host', 'cpus'],
  velkorMachineDatabaseBackend: ['host', 'databaseBackend'],
  velkorMachineDistribution: ['host', 'distribution'],
  velkorMachineKernel: ['host', 'kernel'],
  velkorMachineMemFree: ['host', 'memFree'],
  velkorMachineMemTotal: ['host', 'memTotal'],
  velkorMachineNetworkBackend: ['host', 'networkBackend'],
  velkorMachineNetworkBackendVersion: ['host', 'networkBackendInfo', 'version'],
  velkorMachineNetworkOciRuntime: ['host', 'ociRuntime'],
  velkorMachineVersion: ['version', 'Version'],
  velkorMachineVersionBuiltTime: ['version', 'BuiltTime'],
  velkorMachineVersionGo: ['version', 'GoVersion'],
  velkorMachineOsArch: ['version', 'OsArch'],
};

/** What the engine in the default machine says of itself, or why it doesn't. */
export async function describeEngine(): Promise<TelemetryRecord> {
  try {
    const { stdout } = await queryVelkor(['info', '--format', 'json']);
    const info: unknown = JSON.parse(stdout);
    return Object.fromEntries(Object.entries(FIELDS).map(([field, path]) => [field, path.reduce(get, info)]));
  } catch (error: unknown) {
    return { errorVelkorMachineInfo: true, errorVelkorMachineInfoMessage: messageOf(error) };
  }
}

function get(value: unknown, key: string): unknown {
  return typeof value === 'object' && value !== null ? Reflect.get(value, key) : undefined;
}
