import { readdirSync, readFileSync } from 'node:fs';

/** How much memory a process takes, in megabytes. Knows it on Linux only. */
export function residentMemory(pid) {
  return megabytes(readFileSync(`/proc/${pid}/status`, 'utf-8'), 'VmRSS');
}

/** The memory of a process and all that it has started, in megabytes; what several of them share counts once. */
export function memoryOfAll(pid) {
  const parents = new Map(
    readdirSync('/proc')
      .filter(name => /^\d+$/.test(name))
      .map(name => [Number(name), parentOf(name)]),
  );
  const family = new Set([pid]);
  // What is added on the way is visited, too.
  for (const member of family) {
    for (const [child, parent] of parents) if (parent === member) family.add(child);
  }
  return [...family].reduce((sum, member) => sum + proportionalMemory(member), 0);
}

function parentOf(pid) {
  return Number(/^PPid:\s+(\d+)/m.exec(readUnlessEnded(`/proc/${pid}/status`))?.[1]);
}

function proportionalMemory(pid) {
  return megabytes(readUnlessEnded(`/proc/${pid}/smaps_rollup`), 'Pss');
}

function megabytes(text, field) {
  return Number(new RegExp(`^${field}:\\s+(\\d+)`, 'm').exec(text)?.[1] ?? 0) / 1024;
}

function readUnlessEnded(path) {
  try {
    return readFileSync(path, 'utf-8');
  } catch {
    return '';
  }
}
