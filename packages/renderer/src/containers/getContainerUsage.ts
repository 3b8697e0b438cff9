/*
 * Turns one statistics sample of an engine into percentages and bytes. CPU usage comes from the
 * difference between the sample's current and previous counters, memory usage from the current
 * values alone.
 */
import type { ContainerStatsInfo } from '@velkor-desktop/core-api/container-info';

/** How much of its machine a container uses. */
export interface ContainerUsage {
  cpuPercent: number;
  memoryPercent: number;
  memoryBytes: number;
}

export function getContainerUsage({
  cpu_stats,
  precpu_stats,
  memory_stats,
}: ContainerStatsInfo): ContainerUsage {
  const { usage, stats } = memory_stats;
  // The second version of control groups has no `cache`.
  const memoryBytes = (usage ?? 0) - (stats?.cache ?? stats?.inactive_file ?? 0);
  const cpu = (cpu_stats.cpu_usage?.total_usage ?? 0) - (precpu_stats.cpu_usage?.total_usage ?? 0);
  const system = (cpu_stats.system_cpu_usage ?? 0) - (precpu_stats.system_cpu_usage ?? 0);
  // With `||` a count of 0 also falls through to the next source. 100 percent stands for one full
  // CPU: 50 of 200 units on 4 CPUs give 25 * 4 = 100.
  const cpuCount = cpu_stats.online_cpus || cpu_stats.cpu_usage?.percpu_usage?.length || 1;
  return {
    cpuPercent: toPercent(cpu, system) * cpuCount,
    memoryPercent: toPercent(memoryBytes, memory_stats.limit ?? 0),
    memoryBytes,
  };
}

function toPercent(part: number, whole: number): number {
  return whole === 0 ? 0 : (part / whole) * 100;
}
