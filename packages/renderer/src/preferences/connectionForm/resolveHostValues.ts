import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';

/** What the machine has. */
export interface HostFigures {
  /** In bytes. */
  memory?: number;
  cpus?: number;
  /** In bytes. */
  freeDisk?: number;
}

/** Puts the machine's own figures where a setting names them instead of giving a number. */
export function resolveHostValues(
  record: IConfigurationPropertyRecordedSchema,
  { memory, cpus, freeDisk }: HostFigures,
): IConfigurationPropertyRecordedSchema {
  const maximums = new Map([
    ['HOST_TOTAL_DISKSIZE', freeDisk],
    ['HOST_TOTAL_MEMORY', memory],
    ['HOST_TOTAL_CPU', cpus],
  ]);
  const maximum = maximums.get(String(record.maximum)) ?? record.maximum;
  const isHalf = record.default === 'HOST_HALF_CPU_CORES' && cpus !== undefined;
  return { ...record, maximum, default: isHalf ? Math.max(1, Math.floor(cpus / 2) || 1) : record.default };
}
