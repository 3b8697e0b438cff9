import { filesize } from 'filesize';

/** The value of one setting of a connection. */
export interface ConnectionSettingValue {
  id?: string;
  format?: string;
  value?: unknown;
  description?: string;
}

export interface ResourceMetric {
  total: unknown;
  /** How much of it is used. */
  percentage: number;
  description?: string;
}

export interface ResourceUsage {
  cpu?: ResourceMetric;
  memory?: ResourceMetric;
  disk?: ResourceMetric;
}

/** The formats of the settings that tell what a connection has, and what it uses of that. */
export const usageFormats: readonly string[] = [
  'cpu',
  'cpuUsage',
  'memory',
  'memoryUsage',
  'diskSize',
  'diskSizeUsage',
];

/** What of its resources the connection with these settings uses, when they tell. */
export function connectionResourceUsage(
  settings: readonly ConnectionSettingValue[],
): ResourceUsage | undefined {
  const known = settings.filter(({ value }) => value !== undefined && value !== null);
  const read = (format: string): ResourceMetric | undefined => {
    const setting = known.find(candidate => candidate.format === format);
    if (!setting) return undefined;
    const used = known.find(({ id }) => id === `${setting.id}Usage`)?.value;
    const { value: total, description } = setting;
    return { total, percentage: typeof used === 'number' ? used : 0, description };
  };
  const usage = { cpu: read('cpu'), memory: read('memory'), disk: read('diskSize') };
  return Object.values(usage).some(Boolean) ? usage : undefined;
}

interface DisplayMetric {
  title?: string;
  value: number | string;
  percent: number;
}

export function usageDisplayMetrics({ cpu, memory, disk }: ResourceUsage): DisplayMetric[] {
  const show = (metric: ResourceMetric | undefined, write: (total: number) => number | string) =>
    metric
      ? [{ title: metric.description, value: write(Number(metric.total)), percent: metric.percentage }]
      : [];
  return [...show(cpu, total => total), ...show(memory, filesize), ...show(disk, filesize)];
}
