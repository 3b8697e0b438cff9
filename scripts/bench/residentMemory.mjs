import { readFileSync } from 'node:fs';

/** How much memory a process takes, in megabytes. Knows it on Linux only. */
export function residentMemory(pid) {
  const [, kilobytes = '0'] = /VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf-8')) ?? [];
  return Number(kilobytes) / 1024;
}
